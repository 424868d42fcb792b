import type { SaveKind } from '@/utils/saves/saves'
import type { Extra } from '../call'

/** What can be disabled and deleted from a list. */
export interface RecordKind {
  /** Of its kinds of save. */
  name: string
  noun: string
  path: string
  view(id: number, extra: Extra): Promise<{ status: number } | null>
}

const QUIET = { quiet: true }

export const statusOf = ({
  name,
  noun,
  path,
  view,
}: RecordKind): SaveKind<{ id: number; status: number }> => ({
  name: `${name}-status`,
  noun,
  verb: ({ status }) => (status ? '启用' : '停用'),
  steps: [
    {
      name: 'status',
      path: () => `${path}/status`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id, status }) => ((await view(id, QUIET))?.status === status ? id : null),
    },
  ],
})

export const deletionOf = ({ name, noun, path, view }: RecordKind): SaveKind<{ id: number }> => ({
  name: `${name}-delete`,
  noun,
  verb: () => '删除',
  steps: [
    {
      name: 'delete',
      path: () => `${path}/delete`,
      body: (body) => body,
      isRepeatable: () => true,
      find: async ({ id }) => ((await view(id, QUIET)) ? null : id),
    },
  ],
})
