/*
 * Answers the calls by which accounts sign in, renew or end their sign-ins, change passwords and
 * learn what they may do. The ways in by password, code or number narrow the accounts of one
 * mobile and meet in a shared step, which begins a sign-in or asks for a tenant; registration
 * first creates the books and then begins one itself. The shared state lives in the world:
 * accounts, tenants, sign-ins and tickets. A ticket has to come from the verify call before
 * registration can use it. Calls wrapped in open work without a signed-in account, the others
 * receive account and sign-in with the call.
 */
import { randomBytes } from 'node:crypto'
import { MAIN, type Account } from '../books/accounts'
import type { World } from '../books/world'
import { open, type Call, type Calls, type OpenCall } from '../frame/call'
import { known, Refusal, refuseIf } from '../frame/refusal'
import { beginBooks } from '../seed/beginning'
import { addNewPrinters } from '../seed/printing'

/**
 * Added to world.now, which therefore has to count seconds too: a ticket issued at 1000 expires at
 * 1900.
 */
const TICKET_SECONDS = 15 * 60

/**
 * The display name skips empty strings as well as missing values. A main account is 'admin'
 * without a look at its role; others fall back to 'staff' when the tenant, the role or its key is
 * missing.
 */
const identity = (world: World, account: Account) => ({
  mobile: account.mobile,
  realName: account.realName,
  name: account.nickname || account.realName || account.username,
  roleKey: account.type === MAIN ? 'admin' : roleOf(world, account)?.key || 'staff',
})

const roleOf = (world: World, account: Account) =>
  world.tenants.get(account.tenantId)?.roles.get(account.roleId)

/**
 * Refuses nothing itself, so callers have to settle first that the account may sign in.
 */
function signInAs({ world, device }: OpenCall, account: Account) {
  const { signIn, accessToken, expiresIn, refreshExpiresIn } = world.signIns.begin(account, device)
  return {
    accessToken,
    refreshToken: signIn.refreshToken,
    expiresIn,
    refreshExpiresIn,
    tenantId: account.tenantId,
    userId: account.id,
    userType: account.type,
    ...identity(world, account),
  }
}

/**
 * One mobile may belong to accounts of several tenants and types, hence a list; an unknown number
 * gives an empty one.
 */
const accountsOf = (world: World, mobile: string) =>
  world.accounts.all().filter((account) => account.mobile === mobile)

/** Signs in, or offers the tenants when the number may open several. The same call is repeated with the choice. */
function enter(
  call: OpenCall,
  mobile: string,
  refusal: string,
  fits: (account: Account) => boolean = () => true,
) {
  const { world, input } = call
  const type = input.whole('loginType', MAIN)
  const tenantId = input.whole('tenantId')
  const found = accountsOf(world, mobile).filter((account) => account.type === type && fits(account))
  const enabled = found.filter((account) => account.status === 1)
  // The message about a disabled account appears only when every account that fits is disabled. As
  // fits includes the password, a wrong one leaves found empty and gets the general refusal
  // instead.
  refuseIf(found.length > 0 && !enabled.length, '账号已停用，请联系管理员')
  refuseIf(!enabled.length, refusal)
  // The chosen tenant is looked up among the accounts that passed the checks above, so an id for
  // which the number has no enabled account is refused like any failed sign-in.
  if (tenantId) {
    return signInAs(
      call,
      known(
        enabled.find((account) => account.tenantId === tenantId),
        refusal,
      ),
    )
  }
  // One account leaves nothing to choose. With two, say in tenants 3 and 8, no sign-in begins yet:
  // the client gets both names and sends the call again with its tenantId.
  if (enabled.length === 1) return signInAs(call, enabled[0]!)
  return {
    needSelectTenant: true,
    tenantList: enabled.map((account) => ({
      tenantId: account.tenantId,
      name: world.tenants.get(account.tenantId)?.shop.name ?? '',
    })),
  }
}

export function checkCode(world: World, code: string) {
  refuseIf(code !== world.smsCode, '验证码错误')
}

export function checkMobile(mobile: string) {
  refuseIf(!/^1[3-9]\d{9}$/.test(mobile), '请输入正确的手机号')
}

/**
 * The lookaheads demand a letter and a digit, and the class admits nothing else: abcd1234 passes,
 * abcdefgh lacks a digit and abcd-1234 fails on the hyphen.
 */
function checkPassword(password: string) {
  refuseIf(!/^(?=.*[A-Za-z])(?=.*\d)[A-Za-z0-9]{8,18}$/.test(password), '密码须为8至18位字母和数字')
}

/** Changed passwords end the sign-ins made with the old ones. */
function setPassword(world: World, accounts: Account[], password: string) {
  for (const account of accounts) {
    account.password = world.digest(password)
    world.signIns.end(account.id)
  }
}

/**
 * Unknown, foreign and expired tickets share one message. A ticket whose expiresAt equals
 * world.now still counts.
 */
function checkTicket(world: World, mobile: string, ticket: string) {
  const entry = world.tickets.get(ticket)
  refuseIf(!entry || entry.mobile !== mobile || entry.expiresAt < world.now, '验证已失效，请重新验证手机号')
}

function register(call: OpenCall) {
  const { world, input } = call
  const mobile = input.text('mobile')
  const password = input.text('password')
  // These checks come before the first change, so a refused number, password or ticket leaves no
  // half-made tenant behind.
  checkMobile(mobile)
  checkPassword(password)
  checkTicket(world, mobile, input.text('ticket'))
  // A second registration needs a check of its own.
  world.tickets.delete(input.text('ticket'))
  const name = input.text('name').trim() || '老板'
  // The tenant comes first because the account needs its id.
  const books = world.addTenant(name)
  const account = world.addAccount({ tenantId: books.tenantId, type: MAIN, mobile, nickname: name }, password)
  beginBooks(books)
  addNewPrinters(books)
  return signInAs(call, account)
}

/**
 * A ticket or, without one, the code proves the number rather than a single account, so the new
 * password goes to its accounts in all tenants.
 */
function resetPassword({ world, input }: OpenCall) {
  const mobile = input.text('mobile')
  const password = input.text('password')
  checkPassword(password)
  if (input.text('ticket')) checkTicket(world, mobile, input.text('ticket'))
  else checkCode(world, input.text('code'))
  const accounts = accountsOf(world, mobile)
  refuseIf(!accounts.length, '该手机号未注册')
  setPassword(world, accounts, password)
}

function changePassword({ world, input, account }: Call) {
  const password = input.text('newPassword')
  checkPassword(password)
  const accounts = accountsOf(world, account.mobile)
  if (input.text('mode') === 'sms') {
    refuseIf(input.text('mobile') !== account.mobile, '请使用本账号的手机号验证')
    checkCode(world, input.text('code'))
    setPassword(world, accounts, password)
    return
  }
  const old = world.digest(input.text('oldPassword'))
  refuseIf(account.password !== old, '原密码错误')
  // Of three accounts on the number, two with the old password and one with another, the two
  // change together and the third keeps its own.
  const sharing = accounts.filter((other) => other.password === old)
  setPassword(world, sharing, password)
}

function profile({ world, account, books }: Call) {
  // Null ids mean no restriction and stand for all rows, while an empty array stays empty.
  // Disabled or unknown rows drop out either way: ids [1, 2] with row 2 at status 0 give [1].
  const usable = (rows: { id: number; status: number }[], ids: number[] | null) =>
    (ids ?? rows.map((row) => row.id)).filter((id) => rows.some((row) => row.id === id && row.status === 1))
  return {
    storeIds: usable(books.stores.all(), account.storeIds),
    warehouseIds: usable(books.warehouses.all(), account.warehouseIds),
    ...identity(world, account),
  }
}

function devices({ world, account, signIn }: Call) {
  // toReversed makes a copy, so the list that the sign-ins hand out keeps its order.
  const list = world.signIns.of(account.id).toReversed()
  return {
    list: list.map(({ sessionId, clientType, deviceName, ip, loginAt }) => ({
      sessionId,
      clientType,
      deviceName,
      ip,
      loginAt,
      current: sessionId === signIn.sessionId,
    })),
  }
}

function kick({ world, account, signIn, input }: Call) {
  const sessionId = input.text('sessionId')
  // Spares the sign-in that makes the call; a single sessionId below may be the caller's own.
  if (input.on('kickAll')) {
    world.signIns.end(account.id, (other) => other.sessionId !== signIn.sessionId)
    return
  }
  // Only the account's own sign-ins are searched, so a session of another account reads as already
  // offline.
  refuseIf(!world.signIns.of(account.id).some((other) => other.sessionId === sessionId), '该设备已下线')
  world.signIns.end(account.id, (other) => other.sessionId === sessionId)
}

const MENUS = ['TenantStore', 'TenantWarehouse', 'TenantStaff']
const ACTIONS = ['Add', 'Edit', 'Delete']

/**
 * A main account needs no role. For others a missing role grants nothing.
 */
export const mayDo = (world: World, account: Account, right: string) =>
  account.type === MAIN || (roleOf(world, account)?.rights.includes(right) ?? false)

/**
 * Rights are plain names, a menu's own or menu plus action, as in TenantStoreAdd. Actions are
 * looked at only below a granted menu, so TenantStoreAdd without TenantStore shows neither.
 */
function menuTree({ world, account }: Call) {
  const granted = (name: string) => mayDo(world, account, name)
  return {
    list: MENUS.filter(granted).map((menu) => ({
      name: menu,
      type: 2,
      children: ACTIONS.map((action) => menu + action)
        .filter(granted)
        .map((name) => ({ name, type: 3, children: [] })),
    })),
  }
}

export const signInCalls: Calls = {
  'POST /tenant/auth/login': open((call) => {
    const password = call.world.digest(call.input.text('password'))
    return enter(
      call,
      call.input.text('mobile'),
      '手机号或密码错误',
      (account) => account.password === password,
    )
  }),
  'POST /tenant/auth/sms/send': open(({ input }) => checkMobile(input.text('mobile'))),
  'POST /tenant/auth/sms/login': open((call) => {
    checkCode(call.world, call.input.text('code'))
    return enter(call, call.input.text('mobile'), '该手机号未注册')
  }),
  'POST /tenant/auth/sms/verify': open(({ world, input }) => {
    checkCode(world, input.text('code'))
    const ticket = randomBytes(16).toString('hex')
    world.tickets.set(ticket, { mobile: input.text('mobile'), expiresAt: world.now + TICKET_SECONDS })
    return { ticket }
  }),
  // No carrier stands behind it: the token that the phone would get holds the number itself.
  'POST /tenant/auth/app/phone/login': open((call) =>
    enter(call, call.input.text('access_token'), '该手机号未注册'),
  ),
  'POST /tenant/auth/trial/login': open((call) => {
    // Takes the first tenant that the collection yields; with none, books is undefined and the
    // refusal follows.
    const [books] = call.world.tenants.values()
    const account = books?.accounts.find((entry) => entry.type === MAIN)
    return signInAs(call, known(account, '体验账号暂不可用'))
  }),
  'POST /tenant/auth/register': open(register),
  'POST /tenant/auth/password/reset': open(resetPassword),
  'POST /tenant/auth/refresh': open(({ world, input }) => {
    // The answer carries no new refresh token, so the client goes on with the one it has.
    const renewed = world.signIns.refresh(input.text('refreshToken'))
    if (!renewed) throw new Refusal('登录已失效，请重新登录')
    return { accessToken: renewed.accessToken, expiresIn: renewed.expiresIn }
  }),
  'POST /tenant/auth/logout': ({ world, account, signIn }) =>
    world.signIns.end(account.id, (entry) => entry === signIn),
  'GET /tenant/auth/profile': profile,
  'POST /tenant/auth/password/change': changePassword,
  'GET /tenant/auth/devices': devices,
  'POST /tenant/auth/device/kick': kick,
  'GET /tenant/menu/tree': menuTree,
}
