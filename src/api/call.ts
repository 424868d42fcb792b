import { sendRequest, type RequestOptions } from '@/utils/request'

export type Extra = Partial<
  Pick<RequestOptions, 'silent' | 'quiet' | 'noAuthRedirect' | 'auth' | 'form' | 'keepsRows'>
>

/** A GET for the signed-in user. Lists go into the address as repeated `key[]`. */
export const get = <T>(url: string, data: object = {}, extra: Extra = {}): Promise<T> =>
  sendRequest<T>({ url, method: 'GET', data, auth: true, ...extra })

export const post = <T = unknown>(url: string, data: object = {}, extra: Extra = {}): Promise<T> =>
  sendRequest<T>({ url, method: 'POST', data, auth: true, ...extra })
