import type { Customer, Supplier } from '@/api/records'
import type { PickedParty } from '@/store/picked-party'
import { formatMoneyText } from '@/utils/numbers'

export type PartyKind = 'customer' | 'supplier'

/** One row of the picker. `code` tells parties of both kinds apart: "c12", "s7". */
export interface PartyPickRow extends PickedParty {
  code: string
  remark: string
  debtLabel: string
  debtText: string
}

export const walkInNames: Record<PartyKind, string> = { customer: '零散客户', supplier: '零散供应商' }

export function toPickRow(kind: PartyKind, party: Partial<Customer & Supplier>): PartyPickRow {
  const isCustomer = kind === 'customer'
  const { id = 0, name = '', contact = '', mobile = '', remark = '', source = 0, debtAmount = 0 } = party
  return {
    code: `${kind[0]}${id}`,
    kind: isCustomer ? 0 : 1,
    id,
    name,
    contact,
    mobile,
    remark,
    source,
    debt: debtAmount,
    priceLevelId: isCustomer ? (party.priceLevelId ?? 0) : 0,
    priceLevelName: isCustomer ? (party.priceLevelName ?? '') : '',
    discount: isCustomer ? (party.discount ?? 0) : 0,
    debtLabel: isCustomer ? '应收欠款' : '应付欠款',
    debtText: formatMoneyText(debtAmount),
  }
}

/** The walk-in party first, then the system's others, then the shop's own. */
function partyRank(kind: PartyKind, row: PartyPickRow): number {
  if (row.source !== 1) return 2
  return row.name === walkInNames[kind] ? 0 : 1
}

/** The rows of the page's own kind in order, then those of the other kind. */
export const buildPartyRows = (
  kind: PartyKind,
  own: PartyPickRow[],
  others: PartyPickRow[],
): PartyPickRow[] => [...own.toSorted((a, b) => partyRank(kind, a) - partyRank(kind, b)), ...others]

/** A short page ends a list, and so does its total, when there is one. */
export const isLastPickerPage = ({
  rows,
  count,
  total,
}: {
  rows: number
  count: number
  total: number
}): boolean => count < 8 || (total > 0 && rows >= total)
