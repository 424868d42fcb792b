/*
 * Puts the service on HTTP: a call's body is read whole, parsed by its content type, merged with
 * the query and handed to the service, whose reply is then written out. Addresses that the service
 * does not handle are looked up as files of the built client, kept in memory both plain and
 * gzipped. answerCall depends on no particular server, so another host can pass it requests;
 * startServer ties both halves to a server of its own.
 */
import { existsSync, readFileSync, statSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize, sep } from 'node:path'
import { gzipSync } from 'node:zlib'
import type { UploadedFile } from './frame/call'
import { Refusal } from './frame/refusal'
import { createService, type Service, type ServiceOptions, type ServiceReply } from './index'

const LARGEST_BODY = 20 * 1024 * 1024

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.wasm': 'application/wasm',
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = []
  let size = 0
  for await (const part of request as AsyncIterable<Buffer>) {
    size += part.length
    // Counted before the part is kept, so no more than the limit is gathered. As a Refusal, its
    // message reaches the client.
    if (size > LARGEST_BODY) throw new Refusal('文件太大，请压缩后再试')
    parts.push(part)
  }
  return Buffer.concat(parts)
}

/** Pairs of a query or form; `key[]` gathers a list. */
function readPairs(params: URLSearchParams) {
  const values: Record<string, unknown> = {}
  for (const [name, value] of params) {
    if (!name.endsWith('[]')) values[name] = value
    else {
      // 'id[]=3&id[]=5' becomes id: ['3', '5']; the values stay texts.
      const list = (values[name.slice(0, -2)] ??= []) as string[]
      list.push(value)
    }
  }
  return values
}

async function readForm(type: string, body: Buffer) {
  // The fetch Response does the multipart parsing. It needs the full content type, because that
  // carries the boundary between the parts.
  const form = await new Response(new Uint8Array(body), { headers: { 'content-type': type } }).formData()
  const values: Record<string, unknown> = {}
  const files: UploadedFile[] = []
  for (const [field, value] of form as unknown as Iterable<[string, string | File]>) {
    if (typeof value === 'string') values[field] = value
    else files.push({ field, name: value.name, bytes: new Uint8Array(await value.arrayBuffer()) })
  }
  return { values, files }
}

async function readSent(type: string, body: Buffer) {
  if (type.startsWith('multipart/')) return readForm(type, body)
  const text = body.toString('utf8')
  if (type.includes('form-urlencoded')) return { values: readPairs(new URLSearchParams(text)), files: [] }
  // Whatever is not a form is read as JSON. An empty body, usual for a GET, must skip JSON.parse,
  // which throws on an empty text.
  return { values: text ? (JSON.parse(text) as Record<string, unknown>) : {}, files: [] }
}

/**
 * Status 200 on purpose of the envelope: the refusal is told by code 1, not by HTTP.
 */
const refusal = (message: string): ServiceReply => ({
  status: 200,
  type: 'application/json; charset=utf-8',
  body: JSON.stringify({ code: 1, message, data: null }),
})

/** Hands a browser's request to the service. */
export async function answerCall(service: Service, request: IncomingMessage, response: ServerResponse) {
  const url = new URL(request.url ?? '/', 'http://localhost')
  let reply: ServiceReply
  try {
    const sent = await readSent(request.headers['content-type'] ?? '', await readBody(request))
    // The body is spread after the query, so a key sent in both takes the body's value.
    reply = await service.handle({
      method: request.method ?? 'GET',
      path: url.pathname,
      values: { ...readPairs(url.searchParams), ...sent.values },
      headers: request.headers as Record<string, string | undefined>,
      ip: request.socket.remoteAddress,
      files: sent.files,
    })
  } catch (error) {
    // Only a Refusal carries words meant for the user; other errors, such as a SyntaxError from
    // JSON.parse, get the general text.
    const message = error instanceof Refusal ? error.message : '请求内容有误'
    reply = refusal(message)
  }
  if (reply.broken) {
    // A connection that closes before any answer makes browsers send the call again by themselves.
    response.writeHead(200, { 'Content-Length': 2 })
    // One byte of the two announced goes out, and the socket is destroyed once it is written, so
    // the client sees a reply cut short.
    return response.write('{', () => request.socket.destroy())
  }
  response.writeHead(reply.status, { 'Content-Type': reply.type, ...reply.headers })
  return response.end(reply.body)
}

const packed = new Map<string, { time: number; plain: Buffer; gzip: Buffer }>()

function readFile(file: string) {
  const time = statSync(file).mtimeMs
  const known = packed.get(file)
  // The modification time decides: a rebuilt file is read and packed again, an unchanged one skips
  // the costly level 9 gzip.
  if (known?.time === time) return known
  const plain = readFileSync(file)
  const entry = { time, plain, gzip: gzipSync(plain, { level: 9 }) }
  packed.set(file, entry)
  return entry
}

/** The path that an address asks for; empty when it can't be read as one. */
function pathOf(request: IncomingMessage) {
  try {
    return decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname)
  } catch {
    // An empty path joins to the client directory itself, which answerFile turns down with a 404.
    return ''
  }
}

/** How long a browser may do without asking again. Files with a hash in their name never change. */
function cachingOf(path: string) {
  if (path.startsWith('/assets/')) return 'public, max-age=31536000, immutable'
  return path.startsWith('/static/') ? 'public, max-age=86400' : 'no-cache'
}

/** The built client. */
function answerFile(clientDir: string, request: IncomingMessage, response: ServerResponse) {
  const path = pathOf(request)
  const file = normalize(join(clientDir, path === '/' ? 'index.html' : path))
  // Checked after decoding and normalizing: '/..%2f..%2fx' under 'dist/client' comes out as 'x'
  // and gets a 404. The separator keeps a sibling like 'dist/client-old' out. existsSync goes
  // before statSync, which throws on a missing file.
  if (!file.startsWith(normalize(clientDir) + sep) || !existsSync(file) || !statSync(file).isFile()) {
    return response.writeHead(404).end()
  }
  const type = TYPES[extname(file)] ?? 'application/octet-stream'
  const { plain, gzip } = readFile(file)
  // Pictures such as PNG or WebP are compressed already and go out plain; SVG is text and does
  // gain from gzip.
  const isText = /text|json|svg|wasm/.test(type) && request.headers['accept-encoding']?.includes('gzip')
  response.writeHead(200, {
    'Content-Type': type,
    'Cache-Control': cachingOf(path),
    ...(isText ? { 'Content-Encoding': 'gzip' } : {}),
  })
  return response.end(isText ? gzip : plain)
}

export interface ServerOptions extends ServiceOptions {
  /** 0 takes any free port. */
  port?: number
  /** This machine alone unless told otherwise. */
  host?: string
  clientDir?: string
}

export async function startServer(options: ServerOptions = {}) {
  const { port = 0, host = '127.0.0.1', clientDir = 'dist/client', ...rest } = options
  const service = createService(rest)
  const server = createServer((request, response) => {
    if (service.handles(request.url)) void answerCall(service, request, response)
    else answerFile(clientDir, request, response)
  })
  await new Promise<void>((resolve, reject) => {
    // Without this a port already in use would leave the promise unsettled; now startServer
    // rejects.
    server.once('error', reject)
    server.listen(port, host, resolve)
  })
  // With port 0 the system picks the port, so the real number can be read only after listening has
  // begun.
  const { port: taken } = server.address() as AddressInfo
  return {
    service,
    url: `http://${host === '0.0.0.0' ? 'localhost' : host}:${taken}`,
    close: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve())
        // close stops new connections but waits for open ones; ending those here keeps an idle
        // browser from holding up the promise.
        server.closeAllConnections()
      }),
  }
}
