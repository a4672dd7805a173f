import { type ComponentType, h } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import { quietly } from '../core/platform/jobs'

/**
 * A part of a screen that can do without: it loads when it is first drawn, and stays away while it can't be had.
 * `load` fetches it ahead of time and answers whether it is there.
 */
export function lazyPart<Props extends object>(fetchPart: () => Promise<ComponentType<Props>>) {
  let part: ComponentType<Props> | undefined

  const load = async () => {
    part ??= await quietly(fetchPart)
    return part !== undefined
  }

  function LazyPart(props: Props) {
    const isDrawn = part !== undefined
    const [, setLoaded] = useState(isDrawn)
    useEffect(() => {
      // Not whether it is there: it may have come since the drawing, which then must follow.
      if (!isDrawn) void load().then(setLoaded)
    }, [])
    return part ? h(part, props) : null
  }

  return Object.assign(LazyPart, { load })
}
