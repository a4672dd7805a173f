/*
 * Shows the version at the foot of the settings and, after enough taps, the block with build and
 * media route. useVersion starts with what is known at once and, in a native app, fills in the
 * build and the channel later; both the line and the block read the same details.
 */
import { useEffect, useState } from 'preact/hooks'
import { appRelease, appVersion, installChannel, isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { AppPlugin } from '../../../core/platform/native/app'
import { MediaRouteInfo } from './MediaRouteInfo'
import type { VersionDetails } from './props'
import styles from './VersionFooter.module.css'

const TAPS_TO_LOOK_INSIDE = 5

/** The version; who taps it often enough sees where the pictures come from. */
export function VersionFooter() {
  const details = useVersion()
  const [taps, setTaps] = useState(0)
  // The fifth tap opens the block, and the next sets the count back to 0 and closes it, so opening
  // it again takes five more.
  const isOpen = taps === TAPS_TO_LOOK_INSIDE
  return (
    <footer class={styles.footer}>
      <button type="button" aria-expanded={isOpen} onClick={() => setTaps(isOpen ? 0 : taps + 1)}>
        Fenwyn · v{details.version}
        {markOf(details)}
      </button>
      {isOpen && <MediaRouteInfo {...details} />}
    </footer>
  )
}

/**
 * Brings its own separator, so that an empty result adds nothing to the line. TestFlight build 57
 * gives " · TestFlight (57)"; the dev mark appears only outside a native app.
 */
function markOf({ build, channel }: VersionDetails): string {
  if (channel === 'testFlight') return build ? ` · TestFlight (${build})` : ' · TestFlight'
  return !isNative() && appVersion() === 'dev' ? ' · dev' : ''
}

function useVersion(): VersionDetails {
  const [details, setDetails] = useState<VersionDetails>(() => ({
    version: appRelease(),
    channel: isNative() ? undefined : 'web',
  }))
  useEffect(() => {
    // On the web the first values are final.
    if (!isNative()) return
    // Both questions are waited for together, so the line changes once. If the plugin gives no
    // version, appRelease() stays in place.
    void Promise.all([quietly(() => AppPlugin.getInfo()), quietly(installChannel)]).then(([app, channel]) =>
      setDetails({ version: app?.version || appRelease(), build: app?.build, channel }),
    )
  }, [])
  return details
}
