import type { SaveKind, SaveStep } from '@/utils/saves/saves'
import type { Extra } from '../call'

/**
 * A call on a record that is there already, such as its void: a second one changes nothing more. Whether the first got
 * through is read from the record.
 */
export const actionStep = <Data extends { id: number }>(
  name: string,
  path: string,
  isDone: (data: Data) => Promise<boolean>,
): SaveStep<Data> => ({
  name,
  path: () => `${path}/${name}`,
  body: (body) => body,
  isRepeatable: () => true,
  find: async (data) => ((await isDone(data)) ? data.id : null),
})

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
  steps: [actionStep('status', path, async ({ id, status }) => (await view(id, QUIET))?.status === status)],
})

export const deletionOf = ({ name, noun, path, view }: RecordKind): SaveKind<{ id: number }> => ({
  name: `${name}-delete`,
  noun,
  verb: () => '删除',
  steps: [actionStep('delete', path, async ({ id }) => !(await view(id, QUIET)))],
})
