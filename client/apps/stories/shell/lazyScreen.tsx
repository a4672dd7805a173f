import { type ComponentType, h } from 'preact'
import { useEffect, useState } from 'preact/hooks'

type ScreenModule<Props> = { default: ComponentType<Props> }

/**
 * A screen whose module loads when it is first drawn; until then nothing stands in its place.
 * `warm` loads it ahead of time. A failed load is forgotten, so that the next one tries again.
 */
export function lazyScreen<Props extends object>(load: () => Promise<ScreenModule<Props> | undefined>) {
  let screen: ComponentType<Props> | undefined
  let loading: Promise<void> | undefined

  const warm = () => {
    loading ??= load().then(
      // Without a module the page is already being replaced.
      (module) => {
        screen = module?.default
      },
      (error) => {
        loading = undefined
        throw error
      },
    )
    return loading
  }

  function LazyScreen(props: Props) {
    const [state, setState] = useState<{ failure?: unknown }>({})
    useEffect(() => {
      if (screen) return
      let isGone = false
      warm().then(
        () => isGone || setState({}),
        (failure) => isGone || setState({ failure }),
      )
      return () => {
        isGone = true
      }
    }, [])
    if (state.failure) throw state.failure
    return screen ? h(screen, props) : null
  }

  return Object.assign(LazyScreen, { warm })
}
