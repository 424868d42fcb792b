// The program with hot reload, its practice service included. Arguments go on to Vite (--port 5200).
import { ensureInstalled } from './setup.mjs'

await ensureInstalled()
await import('../node_modules/vite/bin/vite.js')
