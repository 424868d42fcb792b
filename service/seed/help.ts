/**
 * Supplies the help centre's categories and articles as fixed data. Articles are written as short
 * tuples in `texts` and expanded at load into `helpDocuments`, where position supplies the id and
 * the view count. An article belongs to a category through `categoryId`, which must be one of the
 * ids listed here.
 */
export const helpCategories = [
  { id: 1, title: '新手入门' },
  { id: 2, title: '销售开单' },
  { id: 3, title: '库存管理' },
  { id: 4, title: '资金对账' },
]

interface HelpText {
  id: number
  slug: string
  categoryId: number
  title: string
  summary: string
  author: string
  views: number
  content: string
}

/**
 * The texts go into the HTML unescaped, so a `<` or `&` in one would be read as markup.
 */
const steps = (...texts: string[]) => `<ol>${texts.map((text) => `<li>${text}</li>`).join('')}</ol>`

/**
 * Fields are read by position when the articles are expanded, so their order must match the
 * destructuring there. New articles belong at the end: one inserted earlier would shift the ids of
 * all after it.
 */
const texts: [
  slug: string,
  categoryId: number,
  title: string,
  summary: string,
  author: string,
  content: string,
][] = [
  [
    'first-day',
    1,
    '第一天怎么用',
    '三步完成建账，当天就能开单',
    '客服小林',
    `<p>准备工作只需要十几分钟。</p>${steps('在“商品”里新增常卖的商品，填好单位和售价。', '在“客户”里录入老客户，散客不用录。', '回到首页点“销售开单”，选商品、收款、保存。')}<p>期初库存可以在新增商品时一起填写。</p>`,
  ],
  [
    'stores',
    1,
    '多门店如何切换',
    '首页左上角选择门店，只看该店数据',
    '客服小林',
    '<p>点首页左上角的门店名称，选择“全部门店”或某一家门店。今日经营的数据会随之变化。</p>',
  ],
  [
    'staff',
    1,
    '给员工开通账号',
    '设置角色，员工只看到该看的',
    '',
    `${steps('进入“我的”—“门店管理”—“员工”。', '填写员工手机号和初始密码。', '选择角色并保存，员工即可在登录页切换为“员工登录”。')}`,
  ],
  [
    'sale-order',
    2,
    '开一张销售单',
    '选客户、加商品、收款，一气呵成',
    '客服小周',
    `${steps('点“销售开单”。', '选择客户，散客可以不选。', '扫码或从列表添加商品，数量和单价都能改。', '填写实收金额，保存。')}<p>少收的部分会记为客户欠款。</p>`,
  ],
  [
    'discount',
    2,
    '整单折扣与抹零',
    '先折扣，后抹零，应收自动算好',
    '客服小周',
    '<p>整单折扣按百分比或金额填写；抹零方式可以在“单据设置”里选择。</p>',
  ],
  [
    'return',
    2,
    '客户退货怎么处理',
    '按原单退货，数量不会多退',
    '',
    '<p>在销售单详情点“退货”，勾选退回的商品即可。退款可以当场支付，也可以挂账。</p>',
  ],
  [
    'stocktake',
    3,
    '盘点的正确做法',
    '先建单，再点货，最后确认',
    '客服小林',
    `${steps('新建盘点单，选择仓库。', '逐个填写实际数量。', '确认后，差异会调整到库存。')}`,
  ],
  [
    'expiry',
    3,
    '临期商品提醒',
    '设置保质期和预警天数',
    '',
    '<p>在商品资料里打开“保质期”，填写天数和预警天数。临期商品会出现在“保质期查询”。</p>',
  ],
  [
    'negative',
    3,
    '为什么库存是负数',
    '先卖后进时会出现，补录进货单即可',
    '客服小周',
    '<p>允许负库存时，未入库的商品也能开单。补录进货单后库存恢复正常。</p>',
  ],
  [
    'statement',
    4,
    '和客户对账',
    '选时间段，欠款来源一目了然',
    '客服小周',
    '<p>“客户对账”按单据列出应收与已收，可以直接发给客户核对。</p>',
  ],
  [
    'receipt',
    4,
    '一次收清多张单',
    '收款单可以同时结算多笔欠款',
    '',
    `${steps('新增收款单，选择客户。', '勾选要结清的单据。', '填写实收金额，保存。')}`,
  ],
]

/**
 * Ids start at 1. Views look scattered but are the same at each start, between 36 and 515: index 0
 * gives 36, and index 5 gives 36 + 485 % 480 = 41.
 */
export const helpDocuments: HelpText[] = texts.map(
  ([slug, categoryId, title, summary, author, content], index) => ({
    id: index + 1,
    slug,
    categoryId,
    title,
    summary,
    author,
    content,
    views: 36 + ((index * 97) % 480),
  }),
)
