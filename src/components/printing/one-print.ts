import { ref } from 'vue'

/** A slip is on its way sooner than a hurried finger taps again: that tap is no wish for a second one. */
const SHORTEST = 800

/** One print at a time, however fast the printer is. */
export function useOnePrint(print: () => Promise<unknown>) {
  const isPrinting = ref(false)

  async function start() {
    if (isPrinting.value) return
    isPrinting.value = true
    try {
      await Promise.all([print(), new Promise((done) => setTimeout(done, SHORTEST))])
    } finally {
      isPrinting.value = false
    }
  }

  return { isPrinting, start }
}
