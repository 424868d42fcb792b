// The program with hot reload, its practice service included. Arguments go on to Vite (--port 5200).
import { ensureInstalled, run } from './setup.mjs'

ensureInstalled()
run('npx', ['vite', ...process.argv.slice(2)])
