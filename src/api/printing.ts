/*
 * Reads a tenant's print settings, changes its cloud printers and their binding to paper types,
 * and submits print tasks. Nothing is kept here between calls, so a caller that changes a printer
 * has to fetch the setting again to see the result.
 */
import { get, post } from './call'
import type {
  CloudPrinterBody,
  PaperSize,
  PrinterType,
  PrintSetting,
  PrintTaskBody,
  PrintTaskResult,
  PrintTemplateDetail,
} from './records'

/**
 * The bare path is an endpoint too, read by `fetchPrintSetting`; the others append "/...", so it
 * must not end in a slash.
 */
const PRINT = '/tenant/settings/basic/print-setting'

export const fetchPrintSetting = () => get<PrintSetting | null>(PRINT)

export const removeCloudPrinter = (id: number) => post(`${PRINT}/cloud-printer/remove`, { id })

export const syncCloudPrinter = (id: number) => post(`${PRINT}/cloud-printer/sync`, { id })

export const setDefaultCloudPrinter = (id: number) => post(`${PRINT}/cloud-printer/set-default`, { id })

export const bindCloudPrinter = (body: CloudPrinterBody) => post(`${PRINT}/cloud-printer/bind`, body)

/** The papers that a printer can be told of. */
export const fetchPrintDesignMeta = () => get<{ papers?: PaperSize[] } | null>(`${PRINT}/design/meta`)

/** A printer of 0 frees the paper type. */
export const savePrinterBinding = (body: { printerType: PrinterType; cloudPrinterId: number }) =>
  post(`${PRINT}/printer/save`, body)

export const fetchPrintTemplateDetail = (id: number) =>
  get<PrintTemplateDetail | null>(`${PRINT}/template/detail`, { id })

export const submitPrintTask = (body: PrintTaskBody) =>
  post<PrintTaskResult | null>(`${PRINT}/print-task/submit`, body)
