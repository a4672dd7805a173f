import { type ComponentType, h } from 'preact'
import { useEffect, useState } from 'preact/hooks'
import { isModuleFailure, isPageThere } from './moduleFailure'
import { NoConnection } from './NoConnection'

type ScreenModule<Props> = { default: ComponentType<Props> }
type State = { failure?: unknown; isCutOff?: boolean }

/**
 * A screen whose module loads when it is first drawn; until then nothing stands in its place.
 * `warm` loads it ahead of time. A failed load is forgotten, so that the next one tries again.
 */
export function lazyScreen<Props extends object>(load: () => Promise<ScreenModule<Props>>) {
  let screen: ComponentType<Props> | undefined
  let loading: Promise<void> | undefined

  const warm = () => {
    loading ??= load().then(
      (module) => {
        screen = module.default
      },
      (error) => {
        loading = undefined
        throw error
      },
    )
    return loading
  }

  function LazyScreen(props: Props) {
    const [state, setState] = useState<State>({})
    const [attempt, setAttempt] = useState(0)
    const isDrawn = screen !== undefined

    useEffect(() => {
      // Not whether it is there: it may have come since the drawing, which then must follow.
      if (isDrawn) return
      let isGone = false
      const settle = (next: State) => {
        if (!isGone) setState(next)
      }
      warm().then(
        () => settle({}),
        async (failure) => settle({ failure, isCutOff: isModuleFailure(failure) && !(await isPageThere()) }),
      )
      return () => {
        isGone = true
      }
    }, [attempt])

    if (state.isCutOff) return <NoConnection onRetry={() => setAttempt(attempt + 1)} />
    if (state.failure) throw state.failure
    return screen ? h(screen, props) : null
  }

  return Object.assign(LazyScreen, { warm })
}
