import type { Component } from 'vue'
import type { Customer, PagedList, Party } from '@/api/records'
import { formatMoneyText } from '@/utils/numbers'
import type { SaveKind } from '@/utils/saves/saves'

/** What a party list is narrowed by. `choices` hold an id for each group of chips, 0 for all. */
export interface PartyFilter {
  showDisabled: boolean
  hideNoDebt: boolean
  choices: Record<string, number>
}

export type ChoiceOptions = Array<{ value: number; label: string }>

export interface ChoiceGroup {
  key: string
  label: string
  /** Asked for with the first opening of the filter. */
  load(): Promise<ChoiceOptions>
}

export interface PartyRow {
  id: number
  name: string
  /** Category, contact, number: what the party has of them. */
  facts: Array<string | undefined>
  /** The group that colours it: a customer's price level, a supplier's category. */
  group: string
  debtText: string
  hasDebt: boolean
  source: number
  status: number
}

/** What tells the customer list from the supplier list. */
export interface Catalogue {
  noun: string
  /** Names its log lines: "customer", "supplier". */
  tag: 'customer' | 'supplier'
  debtLabel: string
  /** Stands for a missing group. */
  noGroup: string
  load(query: {
    keyword: string
    hideDisabled: number
    hideNoDebt: number
    choices: Record<string, number>
    page: number
    pageSize: number
  }): Promise<PagedList<Party> | null>
  toRow(party: Partial<Customer>): PartyRow
  groups: ChoiceGroup[]
  status: SaveKind<{ id: number; status: number }>
  deletion: SaveKind<{ id: number }>
  /** What a row is opened for most. */
  main: { text: string; icon: Component; url(row: PartyRow): string }
  /** Whether a row may be disabled and deleted. */
  isOwn(row: PartyRow): boolean
}

export const newFilter = (groups: ChoiceGroup[]): PartyFilter => ({
  showDisabled: false,
  hideNoDebt: false,
  choices: Object.fromEntries(groups.map(({ key }) => [key, 0])),
})

export const copyFilter = (filter: PartyFilter): PartyFilter => ({
  ...filter,
  choices: { ...filter.choices },
})

export const isFilterOn = ({ showDisabled, hideNoDebt, choices }: PartyFilter): boolean =>
  showDisabled || hideNoDebt || Object.values(choices).some((id) => id > 0)

export function toPartyRow(
  party: Partial<Party>,
  group: string | undefined,
  facts: Array<string | undefined>,
): PartyRow {
  const { id = 0, name = '', source = 0, status = 0, debtAmount = 0 } = party
  return {
    ...{ id, name, source, status },
    group: group ?? '',
    facts,
    debtText: formatMoneyText(debtAmount),
    hasDebt: debtAmount !== 0,
  }
}
