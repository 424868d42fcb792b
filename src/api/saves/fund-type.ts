/*
 * Adds, renames and deletes the types of other incomes and expenses. The kind picks the path, and
 * outcomes are read back from that kind's list of types.
 */
import type { SaveKind } from '@/utils/saves/saves'
import { fetchFundTypes } from '../funds'
import { judgeEdit } from './recognise'

const QUIET = { quiet: true }

interface OfKind {
  kind: 'income' | 'expense'
}

const pathOf = ({ kind }: OfKind, call: string) => `/tenant/funds/income/${kind}-type/${call}`
const fetchTypes = async (kind: OfKind['kind']) => (await fetchFundTypes(kind, QUIET))?.list ?? []

/** What other incomes or expenses are for: adds a type, or renames the one with that id. */
export const fundTypeSave: SaveKind<OfKind & { id?: number; name: string; sort: number }> = {
  name: 'fund-type',
  noun: '类型',
  steps: [
    {
      name: 'type',
      path: (data) => pathOf(data, data.id ? 'edit' : 'add'),
      body: ({ kind: _, ...body }) => body,
      // An add sent twice could make two types, so only an edit whose earlier state was read may
      // be repeated.
      isRepeatable: ({ id = 0 }, read) => id > 0 && read !== null,
      async find({ kind, id, name, sort }, isKnown, read) {
        const types = await fetchTypes(kind)
        if (id) return judgeEdit(id, { name, sort }, read, types.find((type) => type.id === id) ?? null)
        // An added type has no id to look for: it is the one of that name that wasn't known
        // before.
        return types.find((type) => type.name === name && !isKnown(type.id))?.id ?? null
      },
    },
  ],
}

export const fundTypeDeletion: SaveKind<OfKind & { id: number }> = {
  name: 'fund-type-delete',
  noun: '类型',
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: (data) => pathOf(data, 'delete'),
      body: ({ id }) => ({ id }),
      isRepeatable: () => true,
      // Deletion is done once the id is gone from the list.
      find: async ({ kind, id }) => ((await fetchTypes(kind)).some((type) => type.id === id) ? null : id),
    },
  ],
}
