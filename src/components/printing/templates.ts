import type { PrintTemplate } from '@/api/records'

/** A return can also be drawn with the templates of its order. */
const orderOfReturn: Record<string, string> = {
  sale_return: 'sale_order',
  purchase_return: 'purchase_order',
}

export const pickTemplates = (templates: PrintTemplate[], docType: string): PrintTemplate[] =>
  templates.filter((template) => [docType, orderOfReturn[docType]].includes(template.docType))

/** Of those offered: a return's own, else the default one, else the first; 0 without any. */
export function pickTemplateId(templates: PrintTemplate[], docType: string): number {
  const ofReturns = docType in orderOfReturn && templates.find(({ name = '' }) => name.includes('退货'))
  return (ofReturns || templates.find(({ isDefault }) => isDefault) || templates[0])?.id ?? 0
}
