export interface HttpRequest {
  url: string
  method: 'GET' | 'POST'
  /** What a POST sends: an object as JSON, a text as it is. */
  data?: unknown
  headers?: Record<string, string>
  timeout?: number
}

export interface HttpResponse {
  statusCode: number
  /** Parsed when it is JSON, else the text; null when there is none. */
  data: unknown
}

/** A transport failure: no reply, or none in time. */
export class HttpError extends Error {
  override name = 'HttpError'
  constructor(readonly errMsg: string) {
    super(errMsg)
  }
}

export async function httpRequest(request: HttpRequest): Promise<HttpResponse> {
  const { url, method, data, headers, timeout = 15000 } = request
  const text = typeof data === 'string' ? data : JSON.stringify(data ?? {})
  const body = method === 'GET' ? undefined : text
  return withTimeout(timeout, async (signal) => {
    const response = await fetch(url, { method, headers, body, signal, cache: 'no-store' })
    return { statusCode: response.status, data: parse(await response.text()) }
  })
}

function parse(text: string): unknown {
  if (!text.trim()) return null
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** Sends one picture or file as a form. */
export async function uploadFile(options: {
  url: string
  filePath: string
  name: string
  formData?: Record<string, string>
  headers?: Record<string, string>
}): Promise<{ statusCode: number; data: string }> {
  return withTimeout(60000, async (signal) => {
    const file = await (await fetch(options.filePath)).blob()
    const form = new FormData()
    for (const [key, value] of Object.entries(options.formData ?? {})) form.append(key, value)
    const extension = file.type.split('/')[1]?.replace('jpeg', 'jpg') ?? 'jpg'
    form.append(options.name, file, `picture.${extension}`)
    const response = await fetch(options.url, {
      method: 'POST',
      headers: options.headers,
      body: form,
      signal,
    })
    return { statusCode: response.status, data: await response.text() }
  })
}

/** Fetches a file into memory; the path is good until the application ends. */
export async function downloadFile(url: string): Promise<{ statusCode: number; tempFilePath: string }> {
  return withTimeout(60000, async (signal) => {
    const response = await fetch(url, { signal })
    return {
      statusCode: response.status,
      tempFilePath: response.ok ? URL.createObjectURL(await response.blob()) : '',
    }
  })
}

async function withTimeout<T>(ms: number, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const controller = new AbortController()
  const timer = setTimeout(() => controller.abort(), ms)
  try {
    return await work(controller.signal)
  } catch (error) {
    throw new HttpError(
      controller.signal.aborted ? 'request:fail timeout' : `request:fail ${(error as Error).message}`,
    )
  } finally {
    clearTimeout(timer)
  }
}
