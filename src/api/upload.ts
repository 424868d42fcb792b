/*
 * Uploads a picked picture as form data and turns the reply into an address. uploadImage shrinks
 * the file, sends it and settles the promise; parseReply makes an object of the body, and
 * readAddress checks the HTTP status, then the code, then the address. What either of them throws
 * becomes the rejection.
 */
import { SERVICE_BASE_URL } from '@/config'
import { uploadFile } from '@/platform/http'
import { shrinkPicture } from '@/platform/pictures'
import { readAccessToken } from '@/utils/session'
import { enqueueTick } from '@/utils/tick'

interface UploadReply {
  code?: number
  message?: string
  data?: { url?: string; fullPath?: string; path?: string } | null
}

/** Sends one picked picture and gives its address. Rejects with a message fit to be shown. */
export async function uploadImage(picked: string): Promise<string> {
  const filePath = await shrinkPicture(picked)
  const token = readAccessToken()
  return new Promise((resolve, reject) => {
    enqueueTick(() => {
      const request = {
        url: `${SERVICE_BASE_URL}/tenant/upload/file`,
        filePath,
        name: 'file',
        formData: { topic: 'image' },
        headers: token ? { Authorization: `Bearer ${token}` } : undefined,
      }
      uploadFile(request).then(
        ({ statusCode, data }) =>
          enqueueTick(() => {
            // This runs outside the promise's executor, where a throw doesn't reject by itself:
            // without the catch the caller would wait for ever.
            try {
              resolve(readAddress(statusCode, data))
            } catch (error) {
              reject(error as Error)
            }
          }),
        (failure: unknown) =>
          enqueueTick(() => {
            console.warn('[upload] fail', failure)
            reject(new Error('上传失败'))
          }),
      )
    })
  })
}

function readAddress(statusCode: number, body: unknown): string {
  // A status of 0 passes here and leaves the decision to the body.
  if (statusCode && statusCode !== 200) throw new Error(`上传失败（HTTP ${statusCode}）`)
  const reply = parseReply(body)
  if (reply.code === undefined) throw new Error('上传返回缺少 code')
  if (reply.code !== 0) throw new Error(reply.message || '上传失败')
  const { url, fullPath, path } = reply.data ?? {}
  const address = url ?? fullPath ?? path ?? ''
  if (!address) throw new Error('上传返回为空')
  // A path such as "/a/b.png" gets the service's base address in front; a full address stays as it
  // is.
  return address.startsWith('http') ? address : SERVICE_BASE_URL + address
}

function parseReply(body: unknown): UploadReply {
  if (typeof body !== 'string') return (body ?? {}) as UploadReply
  // An empty body becomes {}, which readAddress then rejects for its missing code.
  if (!body.trim()) return {}
  try {
    return (JSON.parse(body) ?? {}) as UploadReply
  } catch {
    console.warn('[upload] parse fail', body)
    throw new Error('上传返回解析失败')
  }
}
