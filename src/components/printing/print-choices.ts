import { computed, reactive, toRefs } from 'vue'
import { fetchPrintSetting, fetchPrintTemplateDetail } from '@/api/printing'
import type { PrintSetting, PrintTemplate } from '@/api/records'
import { useLatest } from '@/utils/latest'
import { buildPrinterOptions, type PrinterOption } from './printers'
import { pickTemplateId, pickTemplates } from './templates'

export type PrintChoices = ReturnType<typeof usePrintChoices>

/** What a document is printed with: template, printer and copies. */
export function usePrintChoices(options: {
  /** Names the screen in the log. */
  tag: string
  docType: () => string
  pickPrinter: (printers: PrinterOption[], reply: Partial<PrintSetting>) => PrinterOption | undefined
  /** What the screen was opened with; 0 for what it leaves open. */
  opened?: () => { templateId: number; printerId: number; copies: number }
}) {
  const { tag, docType, pickPrinter, opened } = options
  const state = reactive({
    templates: [] as PrintTemplate[],
    templateId: 0,
    /** Of the chosen template; empty until known. */
    paperType: '',
    printers: [] as PrinterOption[],
    printerKey: '',
    copies: 1,
    isLoaded: false,
  })
  const printer = computed(() => state.printers.find(({ key }) => key === state.printerKey))
  const template = computed(() => state.templates.find(({ id }) => id === state.templateId))
  const paper = computed(() => state.paperType.trim().toUpperCase())
  const showCopies = computed(() => !['', 'A4'].includes(paper.value))
  /** An A4 page is printed once. */
  const copiesToPrint = computed(() => (paper.value === 'A4' ? 1 : state.copies))

  let loading: Promise<boolean> | null = null
  /** Who asks while it is on its way waits for it: a second reply would undo what was chosen after the first. */
  const load = () => (loading ??= ask().finally(() => (loading = null)))

  /** False when the service didn't answer: what was known stays. */
  async function ask(): Promise<boolean> {
    try {
      const reply = await fetchPrintSetting()
      if (!reply) return false
      const type = docType()
      state.templates = pickTemplates(reply.templates ?? [], type)
      takePrinters(reply)
      const { templateId = 0, printerId = 0, copies = 0 } = opened?.() ?? {}
      if (printerId) choosePrinter(printerId)
      if (copies > 0) state.copies = copies
      state.isLoaded = true
      const isOffered = state.templates.some(({ id }) => id === templateId)
      await chooseTemplate(isOffered ? templateId : pickTemplateId(state.templates, type))
      return true
    } catch (error) {
      console.warn(`[${tag} print-setting]`, error)
      return false
    }
  }

  /** Keeps the chosen printer as long as there is one of that name. */
  function takePrinters(reply: Partial<PrintSetting>) {
    state.printers = buildPrinterOptions(reply)
    if (!printer.value) state.printerKey = pickPrinter(state.printers, reply)?.key ?? ''
  }

  async function refreshPrinters(): Promise<void> {
    if (!state.isLoaded) return void (await load())
    try {
      const reply = await fetchPrintSetting()
      if (reply) takePrinters(reply)
    } catch (error) {
      console.warn(`[${tag} printers-refresh]`, error)
    }
  }

  const latest = useLatest()
  async function chooseTemplate(id: number) {
    const isLatest = latest()
    // The A4 of another template says nothing of this one's copies.
    if (id !== state.templateId && paper.value === 'A4') state.paperType = ''
    state.templateId = id
    if (id <= 0) return void (state.paperType = '')
    try {
      const detail = await fetchPrintTemplateDetail(id)
      if (isLatest()) state.paperType = detail?.paperType ?? ''
    } catch (error) {
      console.warn(`[${tag} template-meta]`, error)
    }
  }

  const choosePrinter = (id: number) => {
    state.printerKey = state.printers.find((one) => one.id === id)?.key ?? state.printerKey
  }

  return reactive({
    ...toRefs(state),
    ...{ printer, template, showCopies, copiesToPrint },
    ...{ load, refreshPrinters, chooseTemplate, choosePrinter },
  })
}
