import { showImagePreview } from 'vant/es/image-preview/index.mjs'
import 'vant/es/image/index.css'
import 'vant/es/swipe/index.css'
import 'vant/es/swipe-item/index.css'
import 'vant/es/image-preview/index.css'
import { holdBack } from './pages'

export function openPreview(urls: string[], start: number) {
  const release = holdBack(() => preview.close())
  const preview = showImagePreview({ images: urls, startPosition: start, onClose: release, loop: false })
}
