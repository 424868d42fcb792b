import { createService, type Service, type ServiceOptions } from './index'

export interface Envelope {
  code: number
  message: string
  // Tests read replies as the client does: by name.
  // oxlint-disable-next-line typescript/no-explicit-any
  data: any
}

/** Speaks to the service as a signed-in client. */
export class Client {
  token = ''
  constructor(readonly service: Service) {}

  async call(method: string, path: string, values: Record<string, unknown> = {}): Promise<Envelope> {
    const headers = { authorization: `Bearer ${this.token}`, 'mb-client-type': 'app' }
    const { body, status } = await this.service.handle({ method, path, values, headers })
    if (status !== 200) throw new Error(`${path}: ${status}`)
    return JSON.parse(String(body)) as Envelope
  }

  async get(path: string, values: Record<string, unknown> = {}) {
    const { code, message, data } = await this.call('GET', path, values)
    if (code) throw new Error(`${path}: ${message}`)
    return data
  }

  async post(path: string, values: Record<string, unknown> = {}) {
    const { code, message, data } = await this.call('POST', path, values)
    if (code) throw new Error(`${path}: ${message}`)
    return data
  }

  async signIn(mobile = '13800138000', loginType = 1) {
    const data = await this.post('/tenant/auth/login', { mobile, password: 'abc12345', loginType })
    this.token = data.accessToken
    return data
  }
}

export async function signedIn(options?: ServiceOptions) {
  const client = new Client(createService(options))
  await client.signIn()
  return client
}
