/*
 * Starts the service on this machine, then prints its address and the access lines of its seeded
 * world. Without PORT it moves on to the next port while one is taken.
 */
import { startServer } from './http'
import { localOptions } from './local'
import { accessLines } from './seed/people'

const wanted = Number(process.env.PORT) || 5173
const host = process.env.HOST || '127.0.0.1'

/** The next free port when the usual one is taken. */
async function start(port: number): Promise<Awaited<ReturnType<typeof startServer>>> {
  try {
    // The await matters: without it a rejection would bypass this catch.
    return await startServer({ port, host, ...localOptions })
  } catch (error) {
    const isTaken = (error as NodeJS.ErrnoException).code === 'EADDRINUSE'
    // From 5173 the last port tried is 5194; other errors end the search at once.
    if (!isTaken || port > wanted + 20) throw error
    if (!process.env.PORT) return start(port + 1)
    console.error(`Port ${port} is taken: PORT names another, and without PORT a free one is found.`)
    process.exit(1)
  }
}

const { url, service } = await start(wanted)
console.log(`\nTolvane进销存  ${url}\n\n${accessLines(service.world)}\n`)
