/** How far from the window a picture begins to load. */
const MARGIN = '200px'

const callbacks = new WeakMap<Element, () => void>()
const observers = new Map<Element | null, IntersectionObserver>()

/** Calls back once, when the element comes near the window; answers how to stop waiting. */
export function onArrival(element: Element, callback: () => void): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    callback()
    return () => {}
  }
  const observer = observerFor(element)
  callbacks.set(element, callback)
  observer.observe(element)
  return () => {
    callbacks.delete(element)
    observer.unobserve(element)
  }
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
  return new IntersectionObserver((entries, observer) => {
    for (const { isIntersecting, target } of entries) {
      if (!isIntersecting) continue
      const callback = callbacks.get(target)
      callbacks.delete(target)
      observer.unobserve(target)
      callback?.()
    }
  }, options)
}
