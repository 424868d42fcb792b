/*
 * Takes a picture sent in a form's file field, keeps it in the world's uploads under a random path
 * and answers that path, from which it is read back with the type its own bytes gave.
 */
import { randomBytes } from 'node:crypto'
import type { World } from '../books/world'
import { RawReply, type Calls } from '../frame/call'
import { refuseIf } from '../frame/refusal'

/** What a picture is, by its first bytes: names and claims are not asked. */
function pictureType(bytes: Uint8Array): string {
  const text = String.fromCharCode(...bytes.subarray(0, 12))
  if (text.startsWith('\u0089PNG')) return 'image/png'
  if (text.startsWith('\u00ff\u00d8\u00ff')) return 'image/jpeg'
  if (text.startsWith('GIF8')) return 'image/gif'
  // RIFF opens other formats too, so bytes 8 to 11 must also read WEBP; the cut at 12 bytes lets
  // endsWith test just those.
  if (text.startsWith('RIFF') && text.endsWith('WEBP')) return 'image/webp'
  return ''
}

export const uploadCalls: Calls = {
  'POST /tenant/upload/file': ({ world, files }) => {
    const file = files.find(({ field }) => field === 'file')
    const type = file ? pictureType(file.bytes) : ''
    refuseIf(!file || !type, '请选择图片文件')
    // The ending comes from the detected type, not the sent name: 'image/jpeg' without its first 6
    // characters gives '.jpeg'.
    const path = `/upload/${randomBytes(12).toString('hex')}.${type.slice(6)}`
    world.uploads.set(path, { type, bytes: file!.bytes })
    return { url: path }
  },
}

export function readUpload(world: World, path: string) {
  const upload = world.uploads.get(path)
  if (!upload) return new RawReply('text/plain', '', 404)
  return new RawReply(upload.type, upload.bytes, 200, {
    'Cache-Control': 'public, max-age=31536000, immutable',
  })
}
