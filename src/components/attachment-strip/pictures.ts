import { uploadImage } from '@/api/upload'
import { showToast } from '@/platform/feedback'
import { pickPictures, previewPictures } from '@/platform/pictures'
import { resolveMediaUrls } from '@/utils/media'

/** So many pictures a document or a goods takes. */
export const MOST_PICTURES = 5

/** Records hold their pictures as one text, joined by ",". */
export const splitPictures = (text: string | null | undefined): string[] =>
  (text ?? '')
    .split(',')
    .map((path) => path.trim())
    .filter(Boolean)

/** Shows stored pictures over the whole window. */
export const previewStored = (paths: readonly string[], start: number) =>
  previewPictures(resolveMediaUrls(paths), start)

/** Lets the user pick one picture and sends it; null when dismissed or failed, which is said. */
export async function addPicture(tag: string, onUpload: () => void): Promise<string | null> {
  const [file] = await pickPictures()
  if (!file) return null
  onUpload()
  try {
    return await uploadImage(file)
  } catch (error) {
    console.warn(`[${tag}]`, error)
    showToast('上传失败')
    return null
  }
}
