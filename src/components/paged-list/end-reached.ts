import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'

export function findScroller(element: HTMLElement | null): HTMLElement | null {
  if (!element || /auto|scroll/.test(getComputedStyle(element).overflowY)) return element
  return findScroller(element.parentElement)
}

/**
 * Asks for more when the end comes near, whether the page scrolls or an area of its own. `content` tells
 * when there is more above the end than before. Answers with the way to the scrolling element.
 */
export function useEndReached(end: Ref<HTMLElement | null>, content: () => unknown, onEnd: () => void) {
  let scroller: HTMLElement | null = null
  /** Asked once for each time the end comes near. */
  let isNear = false
  function arrive(near: boolean) {
    if (near && !isNear) onEnd()
    isNear = near
  }

  /** Half a window ahead, once the user has begun to scroll. */
  function onScroll() {
    if (!scroller || !end.value) return
    const ahead = end.value.getBoundingClientRect().top - scroller.getBoundingClientRect().bottom
    arrive(ahead < scroller.clientHeight / 2)
  }

  // Rows that don't fill the window leave nothing to scroll: the end itself asks for more.
  const observer = new IntersectionObserver((entries) => {
    // Once out of sight, it can be reached again: the last time may have been in vain.
    if (entries.some((entry) => entry.isIntersecting)) arrive(true)
    else isNear = false
  })
  function look() {
    isNear = false
    if (!end.value) return
    observer.unobserve(end.value)
    observer.observe(end.value)
  }

  onMounted(() => {
    scroller = findScroller(end.value)
    scroller?.addEventListener('scroll', onScroll, { passive: true })
    look()
  })
  onBeforeUnmount(() => {
    scroller?.removeEventListener('scroll', onScroll)
    observer.disconnect()
  })
  watch(content, look, { flush: 'post' })
  return () => scroller
}
