/*
 * Creates customers and suppliers from two name lists and saves each through `saveParty`. The
 * index decides which of them are disabled, indebted, discounted or incomplete, using different
 * divisors so that the traits mix. Only the customers' salesmen and debts are drawn at random.
 * Price levels, categories and staff accounts must be in the books beforehand, because their ids
 * are looked up here.
 */
import type { Books } from '../books/books'
import { saveParty } from '../calls/parties'
import { Input } from '../frame/input'
import type { Random } from './random'

const customers = [
  '张记便利店',
  '阳光超市（城西店）',
  '李敏',
  '蓝海文具批发部',
  '好邻居生鲜',
  '启明小学',
  '云帆科技有限公司',
  '老街茶馆',
  '幸福里社区超市',
  '王阿姨小卖部',
  '盛达物流园食堂',
  '晨曦幼儿园',
  '悦己美容院',
  '南方印务',
  '四季鲜果',
  '刘建国',
  '金海湾大酒店',
  '鼎盛建材',
  '小鹿母婴生活馆',
  '绿野户外俱乐部',
  '同心药房连锁',
  '华庭物业服务中心',
  '吴越书店',
  '恒通汽修',
  '新华路菜鸟驿站',
  '江南布艺工作室',
  '东方红餐饮管理有限公司滨江分公司',
  '赵先生',
  '味之源快餐',
  '银河网吧',
]
const suppliers = [
  '清泉饮品有限公司',
  '麦香坊食品厂',
  '晨光岛文具总代理',
  '乐居日化经销部',
  '暖阳乳业',
  '义乌小商品中心',
  '华强数码批发',
  '绍兴黄酒厂',
  '金穗粮油',
  '顺发包装',
  '南通纺织厂',
  '鲜达果品',
  '钱塘茶叶合作社',
  '宏图电子元件',
  '四明山土特产',
  '联华包装制品厂',
  '海宁皮件行',
  '西溪农场',
  '老孙头杂货',
]
const surnames = [...'张王李赵陈周吴郑孙林何高']

/** Customers and suppliers of every sort: indebted, disabled, with a discount, with several addresses. */
export function addParties(books: Books, random: Random) {
  const ids = (table: { all(): { id: number }[] }) => table.all().map(({ id }) => id)
  // Only active staff can become salesmen. At least one is needed, as customer 0 already picks
  // from this list.
  const staff = books.accounts.filter(({ type, status }) => type === 2 && status === 1).map(({ id }) => id)
  const levels = ids(books.priceLevels)
  // Surnames repeat after twelve and titles alternate, so index 13 has the surname of index 1 and
  // the same title.
  const contact = (index: number) => surnames[index % surnames.length] + (index % 2 ? '经理' : '老板')
  // Eleven digits: 13, a digit from 5 to 9, then eight digits that grow by 7919 per index. They
  // stay distinct for the indexes used here.
  const mobile = (index: number) => `13${5 + (index % 5)}${String(10000000 + index * 7919).slice(0, 8)}`
  const address = (name: string, index: number, isDefault: number) => ({
    receiver: contact(index),
    receiverPhone: mobile(index),
    province: '浙江省',
    city: '杭州市',
    district: ['西湖区', '滨江区', '拱墅区'][index % 3],
    detailAddress: `${['文三路', '江南大道', '莫干山路'][index % 3]}${100 + index}号 ${name}`,
    isDefault,
  })

  for (const [index, name] of customers.entries()) {
    const categories = ids(books.customerCategories)
    // A remainder of 2 marks the gaps: no contact, category 0 or price level 0. Every fifth
    // customer owes 100 to 2000 in steps of 50. Every fourth has two addresses, of which only the
    // first is the default.
    const body = {
      name,
      contact: index % 4 === 2 ? '' : contact(index),
      mobile: mobile(index),
      categoryId: index % 7 === 2 ? 0 : categories[index % categories.length],
      priceLevelId: index % 9 === 2 ? 0 : levels[index % levels.length],
      discount: index % 6 === 0 ? 95 : 100,
      salesmanIds: index % 3 ? [] : [random.pick(staff)],
      debtAmount: index % 5 === 0 ? random.between(2, 40) * 50 : 0,
      province: '浙江省',
      city: '杭州市',
      district: '西湖区',
      address: `文一路${index + 1}号`,
      birthday: index % 8 === 1 ? '1986-05-20' : '',
      remark: index % 10 === 3 ? '每周二送货，到店前先打电话' : '',
      status: index === 3 || index === 17 ? 0 : 1,
      addressList: index % 4 === 0 ? [address(name, index, 1), address('仓库', index + 1, 0)] : [],
    }
    saveParty(books, 'customer', new Input(body))
  }
  for (const [index, name] of suppliers.entries()) {
    const categories = ids(books.supplierCategories)
    // The offsets 3 and 60 give suppliers other contacts and numbers than customers of the same
    // index. Debts need no chance: index 1 is owed 1300, index 5 is owed 1700. The last supplier
    // in the list is the disabled one, so adding a name moves that status.
    const body = {
      name,
      contact: contact(index + 3),
      mobile: mobile(index + 60),
      categoryId: categories[index % categories.length],
      debtAmount: index % 4 === 1 ? 1200 + index * 100 : 0,
      bankName: index % 3 ? '' : '工商银行杭州分行',
      bankAccount: index % 3 ? '' : `6222021202${String(10000000 + index)}`,
      status: index === suppliers.length - 1 ? 0 : 1,
      addressList: [],
    }
    saveParty(books, 'supplier', new Input(body))
  }
}
