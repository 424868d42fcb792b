import { loadPart } from './parts'

/** Lets the user pick pictures; their paths are good until the application ends. Empty when dismissed. */
export function pickPictures(
  options: { count?: number; source?: 'album' | 'camera' } = {},
): Promise<string[]> {
  const { count = 1, source = 'album' } = options
  return new Promise((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = 'image/*'
    input.multiple = count > 1
    if (source === 'camera') input.capture = 'environment'
    const end = (files: File[]) => {
      input.remove()
      resolve(files.map((file) => URL.createObjectURL(file)))
    }
    input.addEventListener('change', () => end([...(input.files ?? [])].slice(0, count)))
    input.addEventListener('cancel', () => end([]))
    // Outside the document an iPhone may never tell what was picked.
    input.hidden = true
    document.body.append(input)
    input.click()
  })
}

const LONGEST_SIDE = 1600

/** Photos come in at many megabytes; a shop's line needs a fraction of that. It takes a slow phone a second or two. */
export async function shrinkPicture(filePath: string): Promise<string> {
  try {
    const file = await (await fetch(filePath)).blob()
    const picture = await createImageBitmap(file)
    const scale = Math.min(1, LONGEST_SIDE / Math.max(picture.width, picture.height))
    if (scale === 1 && file.size < 500_000) return filePath
    return await draw(picture, Math.round(picture.width * scale), Math.round(picture.height * scale))
  } catch {
    // A format that the browser cannot draw is sent as it is.
    return filePath
  }
}

async function draw(picture: ImageBitmap, width: number, height: number): Promise<string> {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d')
  if (!context) throw new Error('nothing to draw on')
  context.fillStyle = '#FFFFFF'
  context.fillRect(0, 0, width, height)
  context.drawImage(picture, 0, 0, width, height)
  const small = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', 0.8))
  if (!small) throw new Error('the picture could not be written')
  return URL.createObjectURL(small)
}

/** The picture of a file in another size; its path is good until the application ends. */
export async function resizePicture(filePath: string, width: number, height: number): Promise<string> {
  return draw(await createImageBitmap(await (await fetch(filePath)).blob()), width, height)
}

/** 0 when it can't be read. */
export const readFileSize = (filePath: string): Promise<number> =>
  fetch(filePath).then(
    async (reply) => (await reply.blob()).size,
    () => 0,
  )

/** Shows pictures over the whole window. */
export async function previewPictures(urls: string[], start = 0) {
  const preview = await loadPart('图片', () => import('./preview')).catch(() => null)
  preview?.openPreview(urls, start)
}

/** "jpg" for "image/jpeg", "svg" for "image/svg+xml". */
const endingOf = (type: string) => type.replace(/^.*\/|\+.*$/g, '').replace('jpeg', 'jpg') || 'png'

/** A downloaded picture under a name of its own, with the ending that its format has. */
export async function namePicture(filePath: string, name: string): Promise<File> {
  const picture = await (await fetch(filePath)).blob()
  if (!picture.type.startsWith('image/')) throw new Error('not a picture')
  return new File([picture], `${name}.${endingOf(picture.type)}`, { type: picture.type })
}

/** Browsers have no album: the picture is saved like any download. */
export async function savePictureToAlbum(filePath: string, name = 'picture') {
  const link = document.createElement('a')
  link.href = filePath
  link.download = (await namePicture(filePath, name)).name
  link.click()
}
