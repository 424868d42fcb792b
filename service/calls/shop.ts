/*
 * Keeps a tenant's own set-up: shop details, stores, warehouses, staff and settings. The table at
 * the end ties paths to handlers, which work on the tenant's books and refuse bad input before
 * they change a record. Stores and warehouses depend on each other: a new store brings its own
 * warehouse and cash, that warehouse can't be deleted alone, and it goes when the store goes.
 * Deleting sets a flag and leaves the record in place, so get still finds it by id while live
 * doesn't.
 */
import { MAIN, personNames, STAFF, type Account } from '../books/accounts'
import type { Books } from '../books/books'
import type { StoreRecord, WarehouseRecord } from '../books/shop'
import { needs, type Call, type Calls } from '../frame/call'
import type { Input } from '../frame/input'
import { every, holds, paged, same } from '../frame/lists'
import { known, refuseIf } from '../frame/refusal'
import { balanceOf } from '../ledgers/money'
import { stockOf } from '../ledgers/stock'
import { addStoreCash, addStoreWarehouse } from '../seed/beginning'
import { industries, regions } from '../seed/regions'
import { checkCode, checkMobile } from './sign-in'

/** 1 enabled, 0 disabled, missing all. */
const hasStatus =
  (input: Input, zeroMeansAll = false) =>
  ({ status }: { status: number }) =>
    input.text('status') === '' ||
    (zeroMeansAll && input.whole('status') === 0) ||
    input.whole('status') === status

/**
 * Null puts no limit on the account, while an empty list lets it use nothing.
 */
const mayUse = (ids: number[] | null) => (row: { id: number }) => ids === null || ids.includes(row.id)

function shopInfo({ books }: Call) {
  // The shop has no mobile of its own; the main account's number is shown for it.
  const main = books.accounts.find((account) => account.type === MAIN)
  return {
    id: books.tenantId,
    ...books.shop,
    mobile: main?.mobile ?? '',
    industryName: industries.find(({ id }) => id === books.shop.industryId)?.name ?? '',
    industryList: industries,
    areaTree: regions,
  }
}

function updateShop({ books, input }: Call) {
  // Only these texts can be changed here. A key that isn't sent keeps its value, and one sent
  // empty clears it.
  for (const key of [
    'name',
    'logo',
    'businessPattern',
    'headerPhone',
    'headerRegion',
    'headerAddress',
  ] as const) {
    if (input.has(key)) books.shop[key] = input.text(key)
  }
  if (input.has('industryId')) books.shop.industryId = input.whole('industryId')
  books.touch()
}

/**
 * An id of 0 adds a store; any other id must belong to a live one or the call is refused.
 */
function saveStore({ books, input }: Call, id: number) {
  refuseIf(!input.text('name'), '请输入门店名称')
  const old = id ? known(books.stores.live(id)) : undefined
  // Built anew from the request, so an edit must send all fields: one left out falls back to its
  // blank or default, unlike in updateShop.
  const store: StoreRecord = {
    id: old?.id ?? books.nextId(),
    name: input.text('name'),
    province: input.text('province'),
    city: input.text('city'),
    district: input.text('district'),
    address: input.text('address'),
    phone: input.text('phone'),
    remark: input.text('remark'),
    status: input.flag('status', 1),
    storeType: input.whole('storeType', 1),
  }
  books.stores.put(store)
  // Just a new store is given a warehouse and cash; on an edit they would be created a second
  // time.
  if (old) return
  addStoreWarehouse(books, store)
  addStoreCash(books, store.id)
}

/**
 * A quantity below zero counts as stock too, so a place at -3 blocks the deletion as much as one
 * at 3.
 */
const holdsStock = (books: Books, warehouseId: number) =>
  [...stockOf(books).places.values()].some((place) => place.warehouseId === warehouseId && place.qty !== 0)

function deleteStore({ books, input }: Call) {
  const store = known(books.stores.live(input.whole('id')))
  // The store to be deleted is still among those counted, so fewer than two means that none would
  // be left.
  refuseIf(books.stores.all().length < 2, '至少保留一个门店')
  // Only a store's own warehouse carries its id in storeId. Warehouses added by hand have 0 there
  // and merely list stores in storeIds.
  const own = books.warehouses.all().find(({ storeId }) => storeId === store.id)
  refuseIf(own !== undefined && holdsStock(books, own.id), '门店仍有库存，不能删除')
  store.deleted = true
  // The store's warehouse has to go here, as deleteWarehouse refuses this type.
  if (own) own.deleted = true
  // Cash can't be deleted by itself. What holds money stays in sight.
  const wallets = books.wallets
    .all()
    .filter(({ id, storeId }) => storeId === store.id && !balanceOf(books, id))
  for (const wallet of wallets) wallet.deleted = true
  books.touch()
}

/**
 * Joins the names of live stores; a deleted one drops out without leaving a gap between the
 * separators.
 */
const storeNames = (books: Books, ids: number[]) =>
  ids
    .map((id) => books.stores.live(id)?.name)
    .filter(Boolean)
    .join('、')

function listWarehouses({ books, input }: Call) {
  const storeId = input.whole('storeId')
  // With includeStore on, a status of 0 means all and not disabled. A storeId of 0 or none leaves
  // out the filter by store.
  const rows = books.warehouses.all().filter(
    every<WarehouseRecord>(
      ({ name }) => holds(input.text('name'), name),
      hasStatus(input, input.on('includeStore')),
      ({ storeIds }) => !storeId || storeIds.includes(storeId),
    ),
  )
  // The list gets the stores as one text of names in place of their ids; viewWarehouse gives the
  // ids.
  return paged(rows, input, ({ storeIds, ...warehouse }) => ({
    ...warehouse,
    storeNames: storeNames(books, storeIds),
  }))
}

function viewWarehouse({ books, input }: Call) {
  const warehouse = books.warehouses.live(input.whole('id'))
  // An unknown or deleted warehouse answers null here and isn't refused.
  if (!warehouse) return null
  return {
    storeIds: warehouse.storeIds.join(','),
    storeList: warehouse.storeIds.flatMap((id) => {
      // Uses get so that a deleted store still appears, marked with -1 where live stores have
      // their own status. Just an id without any record is dropped.
      const store = books.stores.get(id)
      return store ? [{ id, name: store.name, status: store.deleted ? -1 : store.status }] : []
    }),
  }
}

function saveWarehouse({ books, input }: Call, id: number) {
  refuseIf(!input.text('name'), '请输入仓库名称')
  const old = id ? known(books.warehouses.live(id)) : undefined
  // Type 2 is a store's own warehouse. An edit keeps its type, storeId and storeIds whatever the
  // request says, since deleteStore finds it by storeId; a request can't make a warehouse of this
  // type either.
  const isOwn = old?.warehouseType === 2
  books.warehouses.put({
    id: old?.id ?? books.nextId(),
    name: input.text('name'),
    status: input.flag('status', 1),
    warehouseType: isOwn ? 2 : 1,
    storeId: old?.storeId ?? 0,
    storeIds: isOwn ? old.storeIds : input.ids('storeIds'),
    contact: input.text('contact'),
    mobile: input.text('mobile'),
    remark: input.text('remark'),
  })
}

function deleteWarehouse({ books, input }: Call) {
  const warehouse = known(books.warehouses.live(input.whole('id')))
  // Such a warehouse goes through deleteStore, together with its store.
  refuseIf(warehouse.warehouseType === 2, '门店库存不能单独删除')
  refuseIf(holdsStock(books, warehouse.id), '仓库仍有库存，不能删除')
  warehouse.deleted = true
  books.touch()
}

/**
 * An account with null for its stores or warehouses may use them all, so the row lists all their
 * names. The main account shows a fixed role name whatever its roleId is.
 */
const staffRow = (books: Books, account: Account) => ({
  id: account.id,
  type: account.type,
  ...personNames(account),
  status: account.status,
  roleId: account.roleId,
  roleName: account.type === MAIN ? '主账号' : (books.roles.get(account.roleId)?.name ?? ''),
  storeNames: storeNames(books, account.storeIds ?? books.stores.all().map(({ id }) => id)),
  warehouseNames: (account.warehouseIds ?? books.warehouses.all().map(({ id }) => id))
    .map((id) => books.warehouses.live(id)?.name)
    .filter(Boolean)
    .join('、'),
})

function saveStaff({ world, books, input }: Call, id: number) {
  const mobile = input.text('mobile')
  const old = id ? known(world.accounts.live(id)) : undefined
  // Accounts are looked up across all tenants, so an id that exists may still belong to another
  // one and must be refused.
  refuseIf(old !== undefined && old.tenantId !== books.tenantId, '数据不存在')
  checkMobile(mobile)
  // The number has to be unique within this tenant. The account being edited is left out, or
  // saving it with its number unchanged would fail.
  refuseIf(
    books.accounts.some((account) => account.mobile === mobile && account.id !== id),
    '该手机号已被使用',
  )
  if (input.text('code')) checkCode(world, input.text('code'))
  // The mobile doubles as the username, so changing one changes both.
  const fields = {
    mobile,
    username: mobile,
    realName: input.text('realName'),
    nickname: input.text('nickname'),
    roleId: input.whole('roleId'),
    status: input.flag('status', 1),
  }
  if (old) {
    Object.assign(old, fields)
    // A disabled account is signed out at once; otherwise it could work on with the sign-in it
    // has.
    if (!old.status) world.signIns.end(old.id)
  } else {
    // The password is asked for and checked on adding alone; an edit leaves the old one as it is.
    refuseIf(input.text('password').length < 6, '密码长度不能少于6位')
    world.addAccount({ tenantId: books.tenantId, type: STAFF, ...fields }, input.text('password'))
  }
  books.touch()
}

function deleteStaff({ world, books, input }: Call) {
  // Searches this tenant's accounts, so an id from another tenant is unknown here.
  const account = known(books.accounts.find(({ id }) => id === input.whole('id')))
  refuseIf(account.type === MAIN, '主账号不能删除')
  account.deleted = true
  // Ends the sign-ins as well, since the deleted flag is set on the account and not on them.
  world.signIns.end(account.id)
  books.touch()
}

/**
 * Changes the target in place, and only under keys it already has, so unknown names in a request
 * are ignored. A setting must therefore exist with a value before it can be updated. Fractions
 * don't fit here, as each value is read as a whole number.
 */
function updateNumbers(target: object, input: Input) {
  const record = target as Record<string, number>
  for (const key of Object.keys(record)) if (input.has(key)) record[key] = input.whole(key)
}

const SHOP = '/tenant/settings/shop'
const BASIC = '/tenant/settings/basic'

/**
 * Add and edit share one save function. Add passes 0, and edit passes -1 when the id is missing or
 * 0, so that a faulty edit is refused and doesn't create a record.
 */
export const shopCalls: Calls = {
  [`GET ${SHOP}/shop-info`]: shopInfo,
  [`POST ${SHOP}/shop-info/update`]: updateShop,
  [`GET ${SHOP}/industry/list`]: () => ({ list: industries }),

  [`GET ${SHOP}/store/list`]: ({ books, input }) =>
    paged(
      books.stores
        .all()
        .filter(every<StoreRecord>(({ name }) => holds(input.text('name'), name), hasStatus(input))),
      input,
      same,
    ),
  // Unlike the list above, this one leaves out stores the account may not use and gives just id
  // and name, enough to choose from.
  [`GET ${SHOP}/store/all`]: ({ books, input, account }) =>
    paged(
      books.stores.all().filter(every<StoreRecord>(hasStatus(input), mayUse(account.storeIds))),
      input,
      ({ id, name }) => ({ id, name }),
    ),
  [`GET ${SHOP}/store/area`]: () => ({ list: regions }),
  [`POST ${SHOP}/store/add`]: needs('TenantStoreAdd', (call) => saveStore(call, 0)),
  [`POST ${SHOP}/store/edit`]: needs('TenantStoreEdit', (call) =>
    saveStore(call, call.input.whole('id') || -1),
  ),
  [`POST ${SHOP}/store/delete`]: needs('TenantStoreDelete', deleteStore),

  [`GET ${SHOP}/warehouse/list`]: listWarehouses,
  [`GET ${SHOP}/warehouse/view`]: viewWarehouse,
  [`POST ${SHOP}/warehouse/add`]: needs('TenantWarehouseAdd', (call) => saveWarehouse(call, 0)),
  [`POST ${SHOP}/warehouse/edit`]: needs('TenantWarehouseEdit', (call) =>
    saveWarehouse(call, call.input.whole('id') || -1),
  ),
  [`POST ${SHOP}/warehouse/delete`]: needs('TenantWarehouseDelete', deleteWarehouse),

  // The search text is compared with both names, the username and the mobile. A status of 0 means
  // all here.
  [`GET ${SHOP}/staff/list`]: ({ books, input }) =>
    paged(
      books.accounts.filter(
        every<Account>(
          ({ realName, nickname, username, mobile }) =>
            holds(input.text('realName'), realName, nickname, username, mobile),
          hasStatus(input, true),
        ),
      ),
      input,
      (account) => staffRow(books, account),
    ),
  [`POST ${SHOP}/staff/add`]: needs('TenantStaffAdd', (call) => saveStaff(call, 0)),
  [`POST ${SHOP}/staff/edit`]: needs('TenantStaffEdit', (call) =>
    saveStaff(call, call.input.whole('id') || -1),
  ),
  [`POST ${SHOP}/staff/delete`]: needs('TenantStaffDelete', deleteStaff),
  [`POST ${SHOP}/staff/sendCode`]: ({ input }) => checkMobile(input.text('mobile')),
  [`GET ${SHOP}/tenant-role/list`]: ({ books, input }) =>
    paged(books.roles.all(), input, ({ id, name }) => ({ id, name })),

  'GET /tenant/settings/salesman/list': ({ books, input }) => {
    // Staff accounts come first and the salesmen kept in the books after them, in one paged list.
    // The main account isn't among them.
    const staff = books.accounts.filter(({ type }) => type === STAFF)
    const people = [...staff, ...books.salesmen.all()].filter(hasStatus(input, true))
    return paged(people, input, (person) => ({ id: person.id, ...personNames(person) }))
  },

  [`GET ${BASIC}/system-setting`]: ({ books }) => books.settings,
  [`POST ${BASIC}/system-setting/update`]: ({ books, input }) => {
    updateNumbers(books.settings, input)
    books.touch()
  },
  // Preferences belong to the signed-in account, whereas the system and points settings hold for
  // the whole tenant.
  [`GET ${BASIC}/user-preference`]: ({ account }) => account.preference,
  [`POST ${BASIC}/user-preference/update`]: ({ account, input }) => updateNumbers(account.preference, input),
  [`GET ${BASIC}/points-setting`]: ({ books }) => books.points,
  [`POST ${BASIC}/points-setting/update`]: ({ books, input }) => updateNumbers(books.points, input),
}
