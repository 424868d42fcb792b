import { createHash, randomBytes } from 'node:crypto'
import { Clock } from '../frame/clock'
import { chinaTime, Days, type ZoneOffset } from '../frame/days'
import { STAFF, newPreference, type Account } from './accounts'
import { Books } from './books'
import { SignIns } from './sign-ins'
import { Table } from './table'

export interface WorldOptions {
  /** The service's time at its start. */
  now?: number | Date
  /** Where days begin; China when not given. */
  zone?: ZoneOffset
  /** The code that no SMS brings. */
  smsCode?: string
}

export interface Upload {
  type: string
  bytes: Uint8Array
}

/** Everything the service holds: the tenants with their books, and who may open them. */
export class World {
  readonly clock: Clock
  readonly days: Days
  readonly smsCode: string
  readonly accounts = new Table<Account>()
  readonly tenants = new Map<number, Books>()
  readonly signIns: SignIns
  /** What proves a number that was checked by code. */
  readonly tickets = new Map<string, { mobile: string; expiresAt: number }>()
  readonly uploads = new Map<string, Upload>()
  /** Error reports and run logs that clients sent. */
  readonly reports: object[] = []
  private readonly secret = randomBytes(16)
  private lastId = 0

  constructor(options: WorldOptions = {}) {
    this.clock = new Clock(options.now)
    this.days = new Days(options.zone ?? chinaTime)
    this.smsCode = options.smsCode ?? '246810'
    this.signIns = new SignIns(this.clock)
  }

  /** One sequence for all kinds of records: an id used for the wrong kind finds nothing. */
  nextId() {
    return ++this.lastId
  }

  get now() {
    return this.clock.seconds
  }

  digest(password: string) {
    return createHash('sha256').update(this.secret).update(password).digest('hex')
  }

  addTenant(name: string) {
    const books = new Books(this, this.nextId(), name)
    this.tenants.set(books.tenantId, books)
    return books
  }

  addAccount(account: Partial<Account> & Pick<Account, 'tenantId' | 'mobile'>, password = '') {
    return this.accounts.put({
      id: this.nextId(),
      type: STAFF,
      realName: '',
      nickname: '',
      username: account.mobile,
      status: 1,
      roleId: 0,
      storeIds: null,
      warehouseIds: null,
      preference: newPreference(),
      quickFunctions: null,
      ...account,
      password: password && this.digest(password),
    })
  }
}
