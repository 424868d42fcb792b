/** What is done with a composition, and how each editor words it. */
export interface CompositionKind {
  name: 'assembly' | 'disassembly' | 'bom'
  title: string
  editTitle: string
  /** What stands above the parts, and is called so while it has no name. */
  whole: string
  part: string
  /** Refuses goods as their own part. */
  ownPart: string
  /** Tells that scanned goods became the whole. */
  wholeTaken: string
  noWhole: string
  noParts: string
}

/** Those that move stock. */
export interface OrderKind extends CompositionKind {
  name: 'assembly' | 'disassembly'
  noun: string
  operator: string
  fee: string
  noWarehouse: string
  noPartWarehouse: string
}

const made = {
  whole: '组合件商品',
  part: '子件',
  ownPart: '子件不能与组合件相同',
  wholeTaken: '已添加组合件',
  noWhole: '请选择组合件商品',
  noParts: '请至少添加一个子件',
}

export const assemblyKind: OrderKind = {
  ...made,
  name: 'assembly',
  title: '组装单',
  editTitle: '编辑组装单',
  noun: '组装',
  operator: '组装员',
  fee: '组装费',
  noWarehouse: '请选择入库仓库',
  noPartWarehouse: '未选出库仓库',
}

export const disassemblyKind: OrderKind = {
  name: 'disassembly',
  title: '拆分单',
  editTitle: '编辑拆分单',
  noun: '拆分',
  whole: '源商品',
  part: '拆分后商品',
  ownPart: '拆分后商品不能与源商品相同',
  wholeTaken: '已添加源商品',
  noWhole: '请选择源商品',
  noParts: '请至少添加一个拆分后商品',
  operator: '拆分员',
  fee: '拆分费',
  noWarehouse: '请选择出库仓库',
  noPartWarehouse: '未选入库仓库',
}

export const recipeKind: CompositionKind = { ...made, name: 'bom', title: '新增配方', editTitle: '编辑配方' }
