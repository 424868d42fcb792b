/*
 * Sends a document out of the share drawer as a picture, a PDF or a chat card, depending on the
 * tab. Picture and PDF are downloaded and handed to the system, with a copied link as the way out
 * on failure; the card goes to the chat with the best cover it accepts. Addresses, code and cover
 * come from the drawer, and when one needed is still missing, the action only asks the drawer for
 * it and the user has to tap again. After a slow step the document's visible flag is read anew, so
 * it must be passed as a live object.
 */
import { buildShareCoverUrl } from '@/api/sharing'
import { SERVICE_BASE_URL, SHARE_MINI_ORIGIN_ID, SHARE_WECHAT_APP_ID } from '@/config'
import { shareCard } from '@/platform/chat-share'
import { hideLoading, showToast } from '@/platform/feedback'
import { nameFile, offerFile, openDocument } from '@/platform/files'
import { downloadFile } from '@/platform/http'
import { copyText } from '@/platform/phone'
import { namePicture, readFileSize, resizePicture } from '@/platform/pictures'
import { showTimedLoading } from '@/utils/navigation'
import type { ShareDrawer } from './share-drawer'

interface SharedDoc {
  docTitle: string
  orderNo: string
  orderId: number
}

/** Whoever has closed the drawer meanwhile wants nothing sent any more. */
type OpenDoc = SharedDoc & { visible: boolean }

/** Sends the document the way of the tab that is shown. */
export async function runShareAction(drawer: ShareDrawer, doc: OpenDoc) {
  if (drawer.tab === 'image') return shareImage(drawer, doc)
  return drawer.tab === 'pdf' ? sharePdf(drawer, doc) : sendCard(drawer, doc)
}

async function download(url: string, notice: string): Promise<string> {
  showTimedLoading(notice)
  try {
    const { statusCode, tempFilePath } = await downloadFile(url)
    // A download can resolve with an error status, so anything but 200 with a file is turned into
    // a failure for the caller's catch.
    if (statusCode !== 200 || !tempFilePath) throw new Error(`status ${statusCode}`)
    return tempFilePath
  } finally {
    hideLoading()
  }
}

async function shareImage(drawer: ShareDrawer, doc: OpenDoc) {
  // Kept for the whole action, so that the link copied after a failure is the one that was tried,
  // even if the template changes meanwhile.
  const url = drawer.imageUrl
  if (!url) {
    void drawer.ensureToken(true)
    return showToast('分享图生成中，请稍候再点')
  }
  try {
    const name = buildFileName(doc, '')
    const path = await download(url, '生成图片…')
    if (!doc.visible) return
    const outcome = await offerFile(await namePicture(path, name), name)
    // These outcomes come back without an exception; throwing leads them into the same fallback as
    // a failed download.
    if (outcome === 'none' || outcome === 'failed') throw new Error(`share sheet: ${outcome}`)
  } catch (error) {
    console.warn('[doc-share-drawer image share]', error)
    if (!doc.visible) return
    // A refused copy only drops the addition to the toast; the failure itself is still told.
    const isCopied = await copyText(url).then(
      () => true,
      () => false,
    )
    showToast(mapShareError(error) + (isCopied ? '，已复制图片链接' : ''))
  }
}

async function sharePdf(drawer: ShareDrawer, doc: OpenDoc) {
  if (!drawer.pdfUrl) {
    void drawer.ensureToken(true)
    return showToast('PDF 生成中，请稍候再点')
  }
  try {
    const name = buildFileName(doc, '.pdf')
    const path = await download(drawer.pdfUrl, '生成 PDF…')
    if (!doc.visible) return
    const outcome = await offerFile(await nameFile(path, name))
    // Dismissing the sheet is the user's choice, so nothing more happens. Other outcomes go on to
    // open the downloaded PDF instead.
    if (outcome === 'shared' || outcome === 'dismissed') return
    if (outcome === 'failed') console.warn('[doc-share-drawer shareWithSystem]', outcome)
    openDocument(path)
  } catch (error) {
    console.warn('[doc-share-drawer pdf]', error)
    if (!drawer.webPrintLink || !doc.visible) return
    await copyText(drawer.webPrintLink).then(
      () => showToast('链接已复制，请在浏览器打开后打印/另存为 PDF'),
      () => {},
    )
  }
}

async function sendCard(drawer: ShareDrawer, doc: OpenDoc) {
  if (!drawer.card.path) return void drawer.ensureCode(true)
  // Code and path are taken together before the download, as a forced request may replace them in
  // the drawer while it runs.
  const { code, path } = drawer.card
  let { cover } = drawer
  if (code) {
    try {
      // If this download fails, the card still goes out with the cover the drawer had.
      cover = await download(buildShareCoverUrl(code, drawer.image.turn), '生成分享封面…')
    } catch (error) {
      console.warn('[doc-share-drawer cover]', error)
    }
  }
  if (!doc.visible) return
  const post = (imageUrl: string) =>
    postCard({ path, title: drawer.cardTitle, summary: doc.docTitle, imageUrl })
  try {
    await shareCardWithCover(cover, post)
  } catch (error) {
    showToast(mapShareError(error))
  }
}

/** Fails as the chat program does. */
export async function postCard(card: { path: string; title: string; summary: string; imageUrl: string }) {
  if (!SHARE_MINI_ORIGIN_ID) console.warn('[share] 未配置小程序原始 ID，卡片分享会失败')
  const ids = { appId: SHARE_WECHAT_APP_ID, miniId: SHARE_MINI_ORIGIN_ID }
  try {
    await shareCard({ ...ids, ...card, webUrl: `${SERVICE_BASE_URL}/` })
  } catch (error) {
    console.warn('[share] 插件分享失败', error)
    // Thrown again because shareCardWithCover takes a rejection as the sign to try the next cover.
    throw error
  }
}

/**
 * Largest first, so the sharpest acceptable picture wins. Heights are 0.8 of the width: 480 gives
 * 384.
 */
const THUMBNAIL_WIDTHS = [480, 440, 400, 360, 320, 280]
const THUMBNAIL_LIMIT = 30000

/** Chats refuse covers that are too large for them: it goes out with the first that is taken, or without. */
export async function shareCardWithCover(cover: string, post: (picture: string) => Promise<void>) {
  // Turns a refusal into false, so the loop can go on.
  const isTaken = (picture: string) =>
    post(picture).then(
      () => true,
      () => false,
    )
  if (cover) {
    if (await isTaken(cover)) return
    for (const width of THUMBNAIL_WIDTHS) {
      // A failed resize becomes '' and is skipped here, since posting '' would mean sending
      // without a cover too early.
      const picture = await resizePicture(cover, width, Math.round(width * 0.8)).catch(() => '')
      const bytes = picture ? await readFileSize(picture) : 0
      console.info(`[doc-share-drawer share] 缩略图候选 w=${width} bytes=${bytes}`)
      if (picture && bytes <= THUMBNAIL_LIMIT && (await isTaken(picture))) return
    }
  }
  // Not caught: when even this is refused, its error is the one the caller tells the user.
  await post('')
}

/**
 * The first row with a matching mark wins. Marks must be in lower case, because the text searched
 * is: "invalid appId" is found through 'appid'.
 */
const messages: Array<[marks: string[], message: string]> = [
  [['4000500', 'appid'], 'App 未配置微信分享（AppID）'],
  [['4000510', 'not installed', '未安装', 'no wechat'], '请先安装微信'],
  [['4000503', '4000506'], '微信不支持该分享类型'],
  [['4000505', '4000511'], '微信分享失败，请重试'],
]

/** What is told of a chat's failure; its own words never are. */
export function mapShareError(error: unknown): string {
  let json = ''
  try {
    // An Error usually yields just {} here, while { errCode: 4000510 } shows its number only here.
    // Undefined has no JSON, hence the fallback.
    json = JSON.stringify(error) ?? ''
  } catch {
    // Told by its text alone.
  }
  const text = `${String(error)} ${json}`.toLowerCase()
  const found = messages.find(([marks]) => marks.some((mark) => text.includes(mark)))
  return found?.[1] ?? '分享失败，请确认已安装微信'
}

/**
 * Characters that file systems refuse become dashes, one for one, before the cut at 40: 'XS/1:2'
 * gives 'XS-1-2'.
 */
const toNamePart = (text: string) => text.replace(/[/\\:*?"<>|]/g, '-').slice(0, 40)

export const buildFileName = ({ docTitle, orderNo, orderId }: SharedDoc, ending: string): string =>
  `${toNamePart(docTitle || '单据')}-${toNamePart(orderNo || String(orderId))}${ending}`
