import { classes } from '../../../kit/classes'
import styles from './DeviceChrome.module.css'
import type { DeviceName, Pose } from './deviceFrames'

const SHORTEST_STATUS_PX = 24

type DeviceChromeProps = {
  device: DeviceName
  pose: Pose
  /** What is shown is dark, whatever the page. */
  isDark: boolean
}

/** What a device draws over every app: time, signal and battery, the camera's island, the fold. */
export function DeviceChrome({ device, pose, isDark }: DeviceChromeProps) {
  const [top, right] = pose.inset
  // The book has its picture at the top, or at the left where it lies on its side.
  const isOverPicture = isDark || pose.height > pose.width
  return (
    <div class={styles.chrome} data-theme={isOverPicture ? 'dark' : undefined} aria-hidden="true">
      {pose.hasHinge && <span class={styles.hinge} />}
      {pose.island && <span class={classes(styles.island, styles[pose.island])} />}
      {pose.status === 'top' && (
        <div
          class={classes(styles.status, device === 'phone' && styles.phone)}
          style={{ height: `${Math.max(SHORTEST_STATUS_PX, top)}px` }}
        >
          <span data-theme="dark">9:41</span>
          <span class={styles.signs}>
            <svg aria-hidden="true" width="17" height="12" viewBox="0 0 17 12">
              <path d="M16 0v12H0z" />
            </svg>
            <svg aria-hidden="true" width="27" height="13" viewBox="0 0 27 13">
              <rect class={styles.case} x="0.5" y="0.5" width="23" height="12" rx="3.5" />
              <rect x="2" y="2" width="15" height="9" rx="2" />
              <path d="M25 4.5c1 .4 1.5 1.1 1.5 2s-.5 1.6-1.5 2z" />
            </svg>
          </span>
        </div>
      )}
      {pose.status === 'right' && (
        <div class={styles.column} style={{ top: `${top}px`, width: `${right}px` }}>
          <span>9:41</span>
          <svg aria-hidden="true" width="34" height="34" viewBox="0 0 34 34">
            <circle class={styles.gauge} cx="17" cy="17" r="15" pathLength="100" stroke-dasharray="75 100" />
            <path d="M18.500 8l-7 10.500h4.500l-1 7.500 7-10.500h-4.500z" />
          </svg>
        </div>
      )}
    </div>
  )
}
