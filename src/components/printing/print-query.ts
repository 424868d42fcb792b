const whole = (text: string | undefined): number => {
  const value = Number.parseInt(text ?? '', 10)
  return Number.isNaN(value) ? 0 : value
}

/** What a print screen was opened with. The first of several documents stands for them. */
export function readPrintQuery(query: Readonly<Record<string, string>>, docType = '') {
  const { ids = '', id, docCopies = '' } = query
  return {
    docType: query.docType || docType,
    orderId: Math.max(0, whole(ids ? ids.split(',')[0] : id)),
    idsText: ids,
    initTemplateId: whole(query.templateId),
    initPrinterId: whole(query.printerId),
    initCopies: Math.max(0, whole(query.copies)),
    docCopiesText: docCopies,
  }
}
