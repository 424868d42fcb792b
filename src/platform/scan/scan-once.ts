import { createApp } from 'vue'
import ScanOverlay from './ScanOverlay.vue'

/** Opens the camera over everything and closes it with the first code. */
export async function scanOnce(): Promise<string> {
  const place = document.body.appendChild(document.createElement('div'))
  let close = () => place.remove()
  try {
    return await new Promise<string>((resolve, reject) => {
      const view = createApp(ScanOverlay, { onCode: resolve, onEnd: reject })
      close = () => {
        view.unmount()
        place.remove()
      }
      view.mount(place)
    })
  } finally {
    close()
  }
}
