/** How far from the window a picture begins to load. */
const MARGIN = '200px'

type Tell = (isNear: boolean) => void

const watchers = new WeakMap<Element, Tell>()
const observers = new Map<Element | null, IntersectionObserver>()

/** Tells whether the element is near the window, now and at every change; answers how to stop. */
export function watchNearness(element: Element, tell: Tell): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    queueMicrotask(() => tell(true))
    return () => {}
  }
  const observer = observerFor(element)
  watchers.set(element, tell)
  observer.observe(element)
  return () => {
    watchers.delete(element)
    observer.unobserve(element)
  }
}

/** Calls back once, when the element comes near the window; answers how to stop waiting. */
export function onArrival(element: Element, callback: () => void): () => void {
  const stop = watchNearness(element, (isNear) => {
    if (!isNear) return
    stop()
    callback()
  })
  return stop
}

/**
 * The page scrolls inside an element, where only a scroll margin reaches ahead. Engines without it get
 * the same from a margin around that element.
 */
function observerFor(element: Element): IntersectionObserver {
  const hasScrollMargin = 'scrollMargin' in IntersectionObserver.prototype
  const scroller = hasScrollMargin ? null : element.closest('#root')
  const observer = observers.get(scroller) ?? createObserver(scroller)
  observers.set(scroller, observer)
  return observer
}

function createObserver(root: Element | null) {
  // Older type definitions don't know the scroll margin.
  const options: IntersectionObserverInit & { scrollMargin: string } = {
    root,
    rootMargin: MARGIN,
    scrollMargin: MARGIN,
  }
  return new IntersectionObserver((entries) => {
    for (const { isIntersecting, target } of entries) watchers.get(target)?.(isIntersecting)
  }, options)
}
