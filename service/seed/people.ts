/*
 * Creates the accounts that can sign in to the demo tenants and composes the text that tells how.
 * All accounts go through `world.addAccount` with one shared password. `addStaff` reads roles,
 * stores and warehouses by position, so these must be in the books before it runs. `accessLines`
 * uses the same constants as the accounts, so the printed numbers follow any change.
 */
import { MAIN, STAFF, type Account } from '../books/accounts'
import type { Books } from '../books/books'
import type { World } from '../books/world'

const PASSWORD = 'abc12345'

const MOBILES = {
  owner: '13800138000',
  chain: '13900139000',
  clerk: '13600136000',
  both: '13700137000',
  disabled: '13500135000',
}

export function addOwner(world: World, books: Books) {
  const { tenantId } = books
  return world.addAccount(
    { tenantId, type: MAIN, mobile: MOBILES.owner, realName: '陈静', nickname: '静姐' },
    PASSWORD,
  )
}

/** The staff of the demo tenant, and who else signs in: two shops under one number, one number in two tenants. */
export function addStaff(world: World, books: Books, other: Books, third: Books) {
  const { tenantId } = books
  // Taken by order: the first role goes to the clerk, the second is the default for other staff.
  const [clerk, manager] = books.roles.all()
  // The second store, so that the clerk is limited to a branch and the first store stays out of
  // reach.
  const [store] = books.stores.all().slice(1)
  const [warehouse] = books.warehouses.all().filter(({ storeId }) => storeId === store?.id)
  // `more` is spread last, so the clerk's role and the disabled status replace the defaults.
  const staff = (mobile: string, realName: string, more: Partial<Account> = {}) =>
    world.addAccount({ tenantId, type: STAFF, mobile, realName, roleId: manager?.id ?? 0, ...more }, PASSWORD)
  staff('13600136001', '王磊')
  staff('13600136002', '李敏', { nickname: '小李' })
  staff(MOBILES.both, '赵晴')
  staff(MOBILES.clerk, '周小雨', {
    roleId: clerk?.id ?? 0,
    storeIds: store ? [store.id] : [],
    warehouseIds: warehouse ? [warehouse.id] : [],
  })
  staff(MOBILES.disabled, '孙立', { status: 0 })
  // A salesman without an account: he can be named on documents but has no password to sign in
  // with.
  const salesman = { nickname: '', username: '', mobile: '13600136009', status: 1 }
  books.salesmen.put({ id: books.nextId(), realName: '老何', ...salesman })

  // The same number becomes main account of two tenants, which makes the sign-in ask for a shop.
  for (const shop of [other, third]) {
    const { tenantId: id } = shop
    world.addAccount({ tenantId: id, type: MAIN, mobile: MOBILES.chain, realName: '林峰' }, PASSWORD)
  }
  // 赵晴 already has an account in the first tenant under this number; here she gets a second one,
  // with the other tenant's second role.
  const [, role] = other.roles.all()
  world.addAccount(
    { tenantId: other.tenantId, type: STAFF, mobile: MOBILES.both, realName: '赵晴', roleId: role?.id ?? 0 },
    PASSWORD,
  )
}

/** What the program says at its start about getting in. */
export function accessLines(world: World) {
  // The disabled account is left out, since it is no way in.
  const rows: [string, string][] = [
    [MOBILES.owner, '主账号，演示店铺的全部功能'],
    [MOBILES.chain, '主账号，名下两家店铺，登录时选择'],
    [MOBILES.clerk, '员工，权限很少，只管一家门店（登录页先切换为“员工登录”）'],
    [MOBILES.both, '员工，在两家公司任职'],
  ]
  return [
    `密码都是 ${PASSWORD}，短信验证码是 ${world.smsCode}`,
    ...rows.map(([mobile, what]) => `  ${mobile}  ${what}`),
  ].join('\n')
}
