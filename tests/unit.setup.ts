import { beforeEach, vi } from 'vitest'

// The device's store, as far as the modules under test know it. Own keys are what it lists.
const store: Record<string, string> = Object.create(
  Object.defineProperties(
    {},
    {
      getItem: { value: (key: string) => store[key] ?? null },
      setItem: { value: (key: string, value: string) => void (store[key] = value) },
      removeItem: { value: (key: string) => void delete store[key] },
    },
  ) as object,
) as Record<string, string>
vi.stubGlobal('localStorage', store)

beforeEach(() => {
  for (const key of Object.keys(store)) delete store[key]
})
