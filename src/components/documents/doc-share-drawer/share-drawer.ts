/*
 * Holds the state behind the share drawer and prepares what its three tabs send. Opening requests
 * a token and a card code where they are missing, and print templates if the host gave none; the
 * picture and PDF addresses are then computed from token, template and opening count. A new
 * picture address restarts the loading indicator, and endImage must be called once the picture has
 * loaded or failed. The code leads to the card's path and cover, and the host is told whenever
 * these improve. Late replies are checked against the current document type or code before they
 * are kept.
 */
import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { fetchPrintSetting } from '@/api/printing'
import type { PrintTemplate } from '@/api/records'
import {
  buildShareCodeCardUrl,
  buildShareDocImageUrl,
  buildShareDocPdfUrl,
  createShareCode,
  createShareDoc,
  hideShareKey,
} from '@/api/sharing'
import { pickTemplateId, pickTemplates } from '@/components/printing/templates'
import { SERVICE_BASE_URL } from '@/config'
import { downloadFile } from '@/platform/http'

export type ShareTab = 'bill' | 'image' | 'pdf'

export interface ShareDrawerProps {
  visible?: boolean
  shopName?: string
  docTitle?: string
  partyName?: string
  /** For documents that are neither a sale's nor a purchase's. */
  totalLabel?: string
  totalText?: string
  itemCountText?: string
  /** The host's template; 0 lets the drawer choose. */
  currentTemplateId?: number
  /** One that the host holds already. */
  shareToken?: string
  orderId?: number
  orderNo?: string
  /** Names the document's templates. */
  docType?: string
  /** Names it in shares, where that differs. */
  shareDocType?: string
  templates?: PrintTemplate[]
}

export interface ShareDrawerEvents {
  (event: 'close'): void
  (event: 'template-change', id: number): void
  /** May come several times, each with a better cover. */
  (event: 'share-ready', title: string, path: string, cover: string): void
}

/** A picture that has not come by then is on its way without an indicator. */
const LONGEST_SPIN = 15000

export type ShareDrawer = ReturnType<typeof useShareDrawer>

/** What the drawer prepares: the token for picture and PDF, the code for the card, the card's cover. */
export function useShareDrawer(props: Required<ShareDrawerProps>, emit: ShareDrawerEvents) {
  const tab = ref<ShareTab>('bill')
  const own = reactive({ templates: [] as PrintTemplate[], templateId: 0, docType: '' })
  // Own is the token fetched here; the host's takes precedence over it.
  const token = reactive({ own: '', isFailed: false, isLoading: false })
  // Path is what makes a card sendable. File is the downloaded cover of the present code and is
  // emptied when the code changes.
  const card = reactive({ code: '', path: '', isLoading: false, file: '', isDownloading: false })
  // Turn counts openings and retries and becomes part of the picture and PDF addresses.
  const image = reactive({ isFailed: false, isDrawing: false, turn: 0 })

  const shareType = computed(() => props.shareDocType || props.docType)
  const templates = computed(() => (props.templates.length ? props.templates : own.templates))
  const templateId = computed(() => (props.currentTemplateId > 0 ? props.currentTemplateId : own.templateId))
  const templateName = computed(() => templates.value.find(({ id }) => id === templateId.value)?.name ?? '')
  const amountLabel = computed(() => {
    if (shareType.value.startsWith('sale')) return '应收金额'
    return shareType.value.startsWith('purchase') ? '应付金额' : props.totalLabel
  })
  const cardTitle = computed(() => buildShareTitle(props))
  // The downloaded file if there is one, else the remote picture of the code, else ''.
  const cover = computed(() => card.file || (card.code && buildShareCodeCardUrl(card.code, 2)))
  const heldToken = computed(() => props.shareToken || token.own)

  /** Each opening fetches what the service draws anew. */
  const fresh = (build: typeof buildShareDocImageUrl) => {
    // An empty address means not ready; the share actions then ask for a token instead of
    // downloading.
    if (!heldToken.value || props.orderId <= 0) return ''
    const url = build(shareType.value, props.orderId, heldToken.value, 2, templateId.value)
    // Appended with &, so the built address must already have a query. The changed number makes it
    // a new address for caches and for the watcher below.
    return image.turn > 0 ? `${url}&_r=${image.turn}` : url
  }
  const imageUrl = computed(() => fresh(buildShareDocImageUrl))
  const pdfUrl = computed(() => fresh(buildShareDocPdfUrl))
  // Needs no token, so it remains as a fallback when the PDF cannot be fetched.
  const webPrintLink = computed(() => {
    const query = `docType=${encodeURIComponent(props.docType)}&ids=${props.orderId}&bare=1`
    return props.orderId > 0 ? `${SERVICE_BASE_URL}/#/tenant/print/render?${query}` : ''
  })

  const status = computed(() => {
    const isPdf = tab.value === 'pdf'
    // A picture that failed to load is told before a failed token, and both before the waiting
    // text.
    if (image.isFailed) {
      return isPdf
        ? { title: 'PDF 预览加载失败', hint: '请检查网络后重试，或复制在线链接用浏览器打开' }
        : { title: '分享图片加载失败', hint: '请检查网络或图片域名白名单后重试' }
    }
    if (token.isFailed) {
      return { title: isPdf ? 'PDF 生成失败' : '分享图片生成失败', hint: '令牌签发失败，请重试' }
    }
    return isPdf
      ? { title: 'PDF 生成中…', hint: '服务端按单据数据实时绘制，可下载为 PDF' }
      : { title: '分享图片生成中…', hint: '由服务端按单据数据实时绘制' }
  })

  let spinTimer: ReturnType<typeof setTimeout> | undefined
  function awaitImage() {
    image.isFailed = false
    image.isDrawing = true
    clearTimeout(spinTimer)
    // Running out only hides the indicator; the picture is not counted as failed and may still
    // arrive.
    spinTimer = setTimeout(() => (image.isDrawing = false), LONGEST_SPIN)
  }
  function endImage(isFailed: boolean) {
    clearTimeout(spinTimer)
    image.isDrawing = false
    image.isFailed = isFailed
    // The address is built with the token, so it goes through hideShareKey before it is logged.
    if (isFailed) console.warn('[doc-share-drawer image error]', hideShareKey(imageUrl.value))
  }
  onScopeDispose(() => clearTimeout(spinTimer))

  async function loadTemplates() {
    const { docType } = props
    try {
      const reply = await fetchPrintSetting()
      // The document type may have changed during the request; a list for the former one is
      // dropped.
      if (!reply || docType !== props.docType) return
      const offered = pickTemplates(reply.templates ?? [], docType)
      // The type is stored only with its list, so after a failure the next opening asks again.
      Object.assign(own, { templates: offered, templateId: pickTemplateId(offered, docType), docType })
    } catch (error) {
      console.warn('[doc-share-drawer print setting]', error)
    }
  }

  async function ensureToken(isForced: boolean) {
    // Even a forced call waits its turn: one token request runs at a time.
    if (!props.visible || props.orderId <= 0 || token.isLoading) return
    // Unforced calls also stop after a failure, which leaves the retry to the user or to the next
    // opening.
    if (!isForced && (heldToken.value || token.isFailed)) return
    token.isFailed = false
    token.isLoading = true
    try {
      const reply = await createShareDoc(shareType.value, props.orderId)
      if (reply?.token) token.own = reply.token
      else token.isFailed = true
    } catch (error) {
      console.warn('[doc-share-drawer token]', error)
      token.isFailed = true
    }
    token.isLoading = false
  }

  async function ensureCode(isForced: boolean) {
    if (!props.visible || props.orderId <= 0) return
    // Unlike the token, a forced call goes ahead while another request is running, so a tap is not
    // held up by one that hangs.
    if (!isForced && (card.path || card.isLoading)) return
    card.isLoading = true
    try {
      const reply = await createShareCode('doc', shareType.value, props.orderId, '', '', 7)
      card.isLoading = false
      if (!reply) return
      const { code = '', path = '' } = reply
      // The cover belongs to the old code and goes with it; the same code coming again keeps its
      // file.
      if (code && code !== card.code) Object.assign(card, { code, file: '' })
      card.path = buildCardPath(code, path)
      // Told at once with the remote cover, then again by downloadCard when the file is there.
      tellReady()
      void downloadCard()
    } catch (error) {
      card.isLoading = false
      console.warn('[doc-share-drawer share code]', error)
    }
  }

  async function downloadCard() {
    const { code } = card
    if (!code || card.isDownloading || card.file) return
    card.isDownloading = true
    try {
      const { statusCode, tempFilePath } = await downloadFile(buildShareCodeCardUrl(code, 1))
      // If another code came during the download, this picture shows the wrong card and is not
      // kept.
      if (statusCode === 200 && code === card.code) card.file = tempFilePath
    } catch (error) {
      console.warn('[doc-share-drawer card image]', error)
    }
    card.isDownloading = false
    tellReady()
  }

  function tellReady() {
    if (card.path) emit('share-ready', cardTitle.value, card.path, cover.value)
  }

  function open() {
    if (!props.templates.length && own.docType !== props.docType) void loadTemplates()
    image.turn++
    // Without a token the address stays '' and its watcher is silent, so the indicator has to be
    // started here.
    awaitImage()
    // What failed before may work now.
    void ensureToken(token.isFailed)
    void ensureCode(false)
    void downloadCard()
    tellReady()
  }

  function retryImage() {
    awaitImage()
    image.turn++
    void ensureToken(token.isFailed)
  }

  function chooseTemplate(id: number) {
    // While the host sets the template, only the event goes out, and the choice shows once the
    // host changes its prop.
    if (props.currentTemplateId <= 0) own.templateId = id
    emit('template-change', id)
  }

  // A drawer created visible runs open() right here during setup, so all that open() uses must be
  // defined above.
  watch(
    () => props.visible,
    (visible) => {
      if (visible) return open()
      clearTimeout(spinTimer)
      image.isDrawing = false
    },
    { immediate: props.visible },
  )
  // Coming back to the card tab makes up for a code or cover that failed to arrive earlier.
  watch(tab, (value) => {
    if (value !== 'bill') return
    void ensureCode(false)
    void downloadCard()
  })
  // Fires when a token arrives, the template changes or the turn goes up. An address that becomes
  // empty ends the wait without counting as a failure.
  watch(imageUrl, (url) => (url ? awaitImage() : endImage(false)))

  // The reactive wrapper unwraps the refs, so share actions read drawer.tab directly and get the
  // current value at each read.
  return reactive({
    ...{ tab, token, card, image, templates, templateId, templateName, amountLabel, cardTitle, cover },
    ...{ imageUrl, pdfUrl, webPrintLink, status },
    ...{ ensureToken, ensureCode, endImage, retryImage, chooseTemplate },
  })
}

/**
 * The shop's name stands alone if there is one; otherwise title and party are joined, leaving out
 * an empty party.
 */
export const buildShareTitle = (doc: { shopName: string; docTitle: string; partyName: string }): string =>
  doc.shopName || [doc.docTitle || '单据', doc.partyName].filter(Boolean).join(' · ')

/** The card's page, marked as sent from here: from there it is not passed on again. */
export function buildCardPath(code: string, path: string): string {
  const page = path || (code && `/pages/share/doc?c=${encodeURIComponent(code)}`)
  // Marking twice is avoided, and an empty page stays empty, which callers read as no card yet.
  if (!page || page.includes('from=app')) return page
  return `${page}${page.includes('?') ? '&' : '?'}from=app`
}
