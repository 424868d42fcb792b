import type { Message, Named, PointsSetting, SystemSetting } from '@/api/records'
import type {
  AttributeRecord,
  CategoryRecord,
  GoodsRecord,
  PackageRecord,
  PriceLevelRecord,
  SpecGroupRecord,
  UnitRecord,
} from './catalogue'
import type {
  AccountTransferRecord,
  AssemblyRecord,
  OtherRecord,
  RecipeRecord,
  SettlementRecord,
  StocktakeRecord,
  StockTransferRecord,
  TradeRecord,
  WalletRecord,
} from './documents'
import type { PartyRecord, PartyRef } from './parties'
import type {
  BindingRecord,
  GoodsShareRecord,
  PrinterRecord,
  PrintTaskRecord,
  ShareRecord,
  TemplateRecord,
} from './printing'
import {
  newPointsSetting,
  newSystemSetting,
  type Role,
  type SalesmanRecord,
  type ShopRecord,
  type StoreRecord,
  type WarehouseRecord,
} from './shop'
import { Table, type Stored } from './table'
import type { World } from './world'

export interface MessageRecord extends Message, Stored {
  accountId: number
  type: 'system' | 'business' | 'remind'
}

export interface TypeRecord extends Stored {
  name: string
  sort: number
}

/** Everything that belongs to one tenant. Figures of stock and money are never kept here, only documents. */
export class Books {
  /** Grows with every change; what is worked out from the books is kept until then. */
  revision = 0
  private readonly derived = new Map<unknown, { revision: number; value: unknown }>()

  readonly shop: ShopRecord
  readonly settings: SystemSetting = newSystemSetting()
  readonly points: PointsSetting = newPointsSetting()
  readonly stores = this.table<StoreRecord>()
  readonly warehouses = this.table<WarehouseRecord>()
  readonly roles = this.table<Role>()
  readonly salesmen = this.table<SalesmanRecord>()
  readonly messages = this.table<MessageRecord>()

  readonly priceLevels = this.table<PriceLevelRecord>()
  readonly customerCategories = this.table<CategoryRecord>()
  readonly supplierCategories = this.table<CategoryRecord>()
  readonly customers = this.table<PartyRecord>()
  readonly suppliers = this.table<PartyRecord>()

  readonly units = this.table<UnitRecord>()
  readonly attributes = this.table<AttributeRecord>()
  readonly specGroups = this.table<SpecGroupRecord>()
  readonly goodsCategories = this.table<CategoryRecord>()
  readonly goods = this.table<GoodsRecord>()
  readonly packages = this.table<PackageRecord>()
  readonly recipes = this.table<RecipeRecord>()

  readonly wallets = this.table<WalletRecord>()
  readonly incomeTypes = this.table<TypeRecord>()
  readonly expenseTypes = this.table<TypeRecord>()

  readonly trades = this.table<TradeRecord>()
  readonly settlements = this.table<SettlementRecord>()
  readonly others = this.table<OtherRecord>()
  readonly accountTransfers = this.table<AccountTransferRecord>()
  readonly stockTransfers = this.table<StockTransferRecord>()
  /** A count books nothing when it is put in: whoever confirms or voids one says so. */
  readonly stocktakes = new Table<StocktakeRecord>()
  readonly assemblies = this.table<AssemblyRecord>()

  readonly templates = this.table<TemplateRecord>()
  readonly printers = this.table<PrinterRecord>()
  readonly printerBindings = this.table<BindingRecord>()
  readonly shares = this.table<ShareRecord>()
  readonly goodsShares = this.table<GoodsShareRecord>()
  readonly printTasks = this.table<PrintTaskRecord>()

  constructor(
    readonly world: World,
    readonly tenantId: number,
    name: string,
  ) {
    this.shop = {
      name,
      logo: '',
      businessPattern: '',
      industryId: 0,
      headerPhone: '',
      headerRegion: '',
      headerAddress: '',
    }
  }

  private table<T extends Stored>() {
    return new Table<T>(() => this.touch())
  }

  /** Whoever changes a record in place says so. */
  touch() {
    this.revision += 1
  }

  /** What `work` makes of the books, worked out once for each state of them, or of the table it reads. */
  derive<T>(work: (books: Books) => T, revision = this.revision): T {
    const known = this.derived.get(work)
    if (known?.revision === revision) return known.value as T
    const value = work(this)
    this.derived.set(work, { revision, value })
    return value
  }

  private readonly serialIds = new Map<string, number>()

  /** Serials have no record of their own, but keep their id as long as the books stand. */
  serialId(skuId: number, sn: string): number {
    const key = `${skuId}:${sn}`
    const id = this.serialIds.get(key) ?? this.nextId()
    this.serialIds.set(key, id)
    return id
  }

  nextId() {
    return this.world.nextId()
  }

  get accounts() {
    return this.world.accounts.all().filter((account) => account.tenantId === this.tenantId)
  }

  party({ kind, id }: PartyRef): PartyRecord | undefined {
    return (kind === 'customer' ? this.customers : this.suppliers).get(id)
  }

  /** Someone on a document: an account, or a salesman without one. */
  personName(id: number): string {
    const person = this.world.accounts.get(id) ?? this.salesmen.get(id)
    return person ? person.realName || person.nickname || person.username : ''
  }
}

/** The name of a record, deleted ones included; empty for none. */
export const nameOf = (table: { get(id: number): Named | undefined }, id: number) => table.get(id)?.name ?? ''
