/*
 * Answers the client's calls from memory: method and path pick a handler from one merged table,
 * and its result goes out as JSON with code, message and data. A request first meets a planned
 * fault, if there is one, and is then dispatched, where sign-in, account, tenant and right are
 * checked in that order before a closed route runs. Refusals thrown on the way keep status 200 and
 * tell their code in the body; other errors become status 500. The handlers share one world, so
 * what one call books, the next one sees.
 */
import { analyticsCalls } from './calls/analytics'
import { customerCalls, supplierCalls } from './calls/parties'
import { fundsCalls } from './calls/funds'
import { goodsCalls } from './calls/goods'
import { helpCalls } from './calls/help'
import { homeCalls } from './calls/home'
import { printPageCalls } from './calls/print-page'
import { printingCalls } from './calls/printing'
import { sharingCalls } from './calls/sharing'
import { shopCalls } from './calls/shop'
import { signInCalls, mayDo } from './calls/sign-in'
import { recipeCalls } from './calls/recipes'
import { stockCalls } from './calls/stock'
import { stockDocumentCalls } from './calls/stock-documents'
import { tradeCalls } from './calls/trade'
import { uploadCalls, readUpload } from './calls/uploads'
import type { Device } from './books/sign-ins'
import { World, type WorldOptions } from './books/world'
import { RawReply, type Calls, type UploadedFile } from './frame/call'
import { Faults, type Fault } from './frame/faults'
import { Input } from './frame/input'
import { Refusal, SIGN_IN_ENDED, TOKEN_EXPIRED } from './frame/refusal'
import { seedWorld } from './seed/world'

export interface ServiceRequest {
  method: string
  path: string
  /** Query and body in one: no call sends a key in both. */
  values: Record<string, unknown>
  /**
   * Read by lower-case names such as mb-client-type, so the keys must come in lower case.
   */
  headers: Record<string, string | undefined>
  ip?: string
  files?: UploadedFile[]
}

export interface ServiceReply {
  status: number
  type: string
  body: string | Uint8Array
  headers?: Record<string, string>
  /** The connection breaks instead of answering. */
  broken?: boolean
}

/**
 * Keys are method, space and path, matched exactly; if two groups held the same key, the later
 * spread would win.
 */
const routes: Calls = {
  ...signInCalls,
  ...homeCalls,
  ...helpCalls,
  ...shopCalls,
  ...uploadCalls,
  ...customerCalls,
  ...supplierCalls,
  ...goodsCalls,
  ...stockCalls,
  ...stockDocumentCalls,
  ...recipeCalls,
  ...tradeCalls,
  ...fundsCalls,
  ...analyticsCalls,
  ...printingCalls,
  ...printPageCalls,
  ...sharingCalls,
}

const json = (body: object, status = 200): ServiceReply => ({
  status,
  type: 'application/json; charset=utf-8',
  body: JSON.stringify(body),
})

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

const BROKEN: ServiceReply = { status: 0, type: '', body: '', broken: true }

export interface ServiceOptions extends WorldOptions {
  /** False for empty books, with the demo tenant alone. */
  seed?: boolean
  /** At least so many goods in the catalogue, for lists that are to grow long. */
  goods?: number
}

/** The whole back end in memory. Tests set its clock, plan its faults and look into its books. */
export class Service {
  readonly world: World
  readonly faults = new Faults()

  constructor(options: ServiceOptions = {}) {
    this.world = new World(options)
    seedWorld(this.world, options.seed ?? true, options.goods)
  }

  get clock() {
    return this.world.clock
  }

  /** The books of the demo tenant. */
  get books() {
    const [books] = this.world.tenants.values()
    if (!books) throw new Error('no tenant')
    return books
  }

  /** Whether an address is the service's; the print page alone shares its path with the client. */
  handles(address = '/') {
    // The root counts only with v among its query keys: /?a=1&v=2 matches, while / and /?av=2 do
    // not.
    return /^\/(tenant|site|upload)\/|^\/\?(.*&)?v=/.test(address)
  }

  async handle(request: ServiceRequest): Promise<ServiceReply> {
    const fault = this.faults.next(request.path)
    if (fault?.late) await pause(fault.late)
    // Worked out when the call comes: a late answer tells of that moment, and what it books is booked.
    const reply = this.meet(fault, request)
    // Runs once the reply is worked out but before it is delivered, so a JSON reply no longer
    // shows what this changes in the books.
    await fault?.meanwhile?.(request)
    if (fault?.delay) await pause(fault.delay)
    return reply
  }

  /**
   * Drop, status and refuse return before the call is worked out, so nothing is booked. With
   * loseReply the call runs and its bookings stand, though the caller sees a broken connection.
   */
  private meet(fault: Fault | undefined, request: ServiceRequest): ServiceReply {
    if (fault?.drop) return BROKEN
    if (fault?.status) return json({}, fault.status)
    if (fault?.refuse) return json({ code: fault.code ?? 1, message: fault.refuse, data: null })
    const reply = this.answer(request)
    return fault?.loseReply ? BROKEN : reply
  }

  private answer(request: ServiceRequest): ServiceReply {
    try {
      const data = this.dispatch(request)
      if (data instanceof RawReply) {
        return { status: data.status, type: data.type, body: data.body, headers: data.headers }
      }
      // JSON.stringify leaves out undefined values; null keeps the data key there for handlers
      // that return nothing.
      return json({ code: 0, message: 'ok', data: data ?? null })
    } catch (error) {
      if (error instanceof Refusal) return json({ code: error.code, message: error.message, data: null })
      console.error(`${request.method} ${request.path}`, error)
      return json({ code: 500, message: '服务异常' }, 500)
    }
  }

  private dispatch({ method, path, values, headers, ip = '127.0.0.1', files = [] }: ServiceRequest): unknown {
    if (path.startsWith('/upload/')) return readUpload(this.world, path)
    const route = routes[`${method} ${path}`]
    if (!route) throw new Refusal('接口不存在', 404)
    const device: Device = {
      clientType: headers['mb-client-type'] || 'h5',
      deviceName: headers['mb-device-name'] ?? '',
      ip,
    }
    const found = this.world.signIns.find(headers.authorization?.replace(/^Bearer /, '') ?? '')
    const account = found && this.world.accounts.live(found.signIn.accountId)
    // TypeScript narrows found and account through this constant, which is why both can be used
    // without checks further down.
    const isGood = found && !found.ended && !found.expired && account?.status === 1
    const call = { world: this.world, input: new Input(values), device, now: this.world.now, files }
    // Open routes must branch off before the refusals below: they also run without a good sign-in,
    // and then get no account.
    if (typeof route === 'object' && 'open' in route) return route.open(isGood ? { ...call, account } : call)

    // Tested before expiry, so a sign-in that is both ended and expired is told as ended. An
    // unknown token has no sign-in to look at and falls through to the expired answer.
    if (found && (found.ended || account?.status !== 1)) {
      throw new Refusal('登录已失效，请重新登录', SIGN_IN_ENDED)
    }
    if (!isGood) throw new Refusal('登录已过期', TOKEN_EXPIRED)
    const books = this.world.tenants.get(account.tenantId)
    if (!books) throw new Refusal('数据不存在')
    // A route that is a bare function names no right, so a good sign-in is enough for it.
    if (typeof route === 'object' && !mayDo(this.world, account, route.right)) {
      throw new Refusal('没有操作权限')
    }
    const answer = typeof route === 'function' ? route : route.answer
    return answer({ ...call, account, signIn: found.signIn, books })
  }
}

export const createService = (options?: ServiceOptions) => new Service(options)
