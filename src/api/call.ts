import { buildQueryUrl, sendRequest, type RequestOptions } from '@/utils/request'

export type Extra = Partial<
  Pick<RequestOptions, 'silent' | 'quiet' | 'noAuthRedirect' | 'auth' | 'form' | 'keepsRows'>
>

/** A GET for the signed-in user. Lists go into the address as repeated `key[]`. */
export const get = <T>(url: string, params: object = {}, extra: Extra = {}): Promise<T> =>
  Object.values(params).some(Array.isArray)
    ? sendRequest<T>({ url: buildQueryUrl(url, params), method: 'GET', data: {}, auth: true, ...extra })
    : sendRequest<T>({ url, method: 'GET', data: params, auth: true, ...extra })

/** A GET whose whole query stands in its address. */
export const getByUrl = <T>(url: string, params: object, extra: Extra = {}): Promise<T> =>
  sendRequest<T>({ url: buildQueryUrl(url, params), method: 'GET', data: {}, auth: true, ...extra })

export const post = <T = unknown>(url: string, data: object = {}, extra: Extra = {}): Promise<T> =>
  sendRequest<T>({ url, method: 'POST', data, auth: true, ...extra })
