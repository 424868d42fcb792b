import { ref } from 'vue'

/** Whether the phone has a line at all, once it is watched. That the service answers is another matter. */
export const hasLine = ref(true)

export function watchLine() {
  const look = () => void (hasLine.value = navigator.onLine)
  for (const event of ['online', 'offline']) window.addEventListener(event, look)
  look()
}
