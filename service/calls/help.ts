/*
 * Serves the site's settings, help documents, agreements and support contacts out of constants and
 * seed arrays. The help calls share `summary`, which trims a document for lists and looks up its
 * category title. Two calls leave a trace: opening a document raises its view count in the seed
 * array itself, which is module-level and so shared by all who import it, and reporting an app
 * error appends to the world's reports.
 */
import { open, type Calls } from '../frame/call'
import { holds } from '../frame/lists'
import { agreements } from '../seed/agreements'
import { helpCategories, helpDocuments } from '../seed/help'

/**
 * Fields not pulled out here pass straight through, so a new field on a help document reaches the
 * lists by itself. An unknown category gives an empty name.
 */
const summary = ({ content: _, author: __, categoryId, ...document }: (typeof helpDocuments)[number]) => ({
  ...document,
  categoryName: helpCategories.find(({ id }) => id === categoryId)?.title ?? '',
})

export const helpCalls: Calls = {
  'GET /site/index': open(({ world }) => ({
    siteName: 'Tolvane进销存',
    logo: '/static/logo.webp',
    smsTestMode: true,
    smsTestCode: world.smsCode,
    icp: '',
  })),
  'GET /site/doc/categoryTree': open(() => ({ list: helpCategories })),
  'GET /site/doc/list': open(({ input }) => {
    // Category 0 means no filter.
    const wanted = input.whole('categoryId')
    return { list: helpDocuments.filter(({ categoryId }) => !wanted || categoryId === wanted).map(summary) }
  }),
  'GET /site/doc/search': open(({ input }) => ({
    list: helpDocuments
      .filter((document) => holds(input.text('keyword'), document.title, document.summary, document.content))
      .map(summary),
  })),
  'GET /site/doc/detail': open(({ input }) => {
    const document = helpDocuments.find(({ slug }) => slug === input.text('slug'))
    if (!document) return null
    // Counted before `views` is read below, so the reply includes this reading: 7 stored comes
    // back as 8.
    document.views += 1
    const { title, content, author, views } = document
    return { title, content, author, views, categoryName: summary(document).categoryName }
  }),
  'GET /tenant/auth/agreement/titles': open(() => ({
    list: agreements.map(({ type, title }) => ({ type, title })),
  })),
  'GET /tenant/auth/agreement': open(({ input }) => {
    const found = agreements.find(({ type }) => type === input.text('type'))
    return found ? { title: found.title, content: found.content } : null
  }),
  'GET /tenant/support/customer-service': open(() => ({
    enabled: true,
    wechat: 'tolvane_service',
    phone: '400-800-1234',
    serviceTime: '工作日 9:00-18:00',
    wxworkQrcode: '/static/images/common/service_qr.png',
    qrcode: '',
  })),
  'GET /tenant/app-error/debug': () => ({ enabled: true, logEnabled: true }),
  'POST /tenant/app-error/report': open(({ world, input }) => {
    world.reports.push(input.values)
  }),
}
