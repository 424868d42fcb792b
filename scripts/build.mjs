// Builds the client (dist/client) and the practice service (dist/service).
import { ensureInstalled, inTurn } from './setup.mjs'

await ensureInstalled()
const { build } = await import('vite')
const quiet = { logLevel: 'warn' }
await inTurn(() => Promise.all([build(quiet), build({ ...quiet, build: { ssr: 'service/main.ts' } })]))
