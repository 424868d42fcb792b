import { onScopeDispose, ref } from 'vue'

/** Whole seconds that run down to 0; a new start replaces the one before. */
export function useCountdown() {
  const seconds = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)

  function start(from: number) {
    stop()
    seconds.value = from
    if (from > 0) timer = setInterval(() => --seconds.value > 0 || stop(), 1000)
  }

  onScopeDispose(stop)
  return { seconds, start }
}
