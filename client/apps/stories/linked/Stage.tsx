/*
 * Measures the window and the toolbar, has scaleOf make one scale of them, and draws the device by
 * it. The picture is laid out at the full size of the pose and scaled as a whole, so the story
 * sees the device's own width whatever the window. CSS scale leaves the layout size alone, so the
 * screen around the picture gets the scaled width and height itself, in whole pixels.
 */
import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { DeviceChrome } from './DeviceChrome'
import { DEVICE_FRAMES, type DeviceName, type Pose, scaleOf } from './deviceFrames'
import styles from './Share.module.css'

const BEZEL_PX = 10
const TOOLBAR_PX = 40

type StageProps = {
  device: DeviceName
  pose: Pose
  isDark: boolean
  toolbar: ComponentChildren
  children: ComponentChildren
}

/** A device as large as the window allows, with the story on its screen. */
export function Stage({ device, pose, isDark, toolbar, children }: StageProps) {
  const bar = useRef<HTMLElement>(null)
  const [scale, setScale] = useState(1)
  useLayoutEffect(() => {
    const resize = () => {
      // The constant stands in while the bar has no height yet.
      const height = bar.current?.offsetHeight || TOOLBAR_PX
      setScale(scaleOf(pose, height, { width: innerWidth, height: innerHeight }))
    }
    // Called at once, before painting, so the starting scale of 1 is not seen.
    resize()
    const watch = new ResizeObserver(resize)
    // The bar can change its height without the window doing so, for instance when its buttons
    // wrap.
    if (bar.current) watch.observe(bar.current)
    addEventListener('resize', resize)
    return () => {
      watch.disconnect()
      removeEventListener('resize', resize)
    }
  }, [pose])

  const radius = Math.round(DEVICE_FRAMES[device].radius * scale)
  const [width, height] = [Math.round(pose.width * scale), Math.round(pose.height * scale)]
  return (
    <main class={styles.stage}>
      <header ref={bar}>{toolbar}</header>
      <div class={styles.bezel} style={{ padding: `${BEZEL_PX}px`, borderRadius: `${radius + BEZEL_PX}px` }}>
        <div
          class={styles.screen}
          style={{ width: `${width}px`, height: `${height}px`, borderRadius: `${radius}px` }}
        >
          <div
            class={styles.picture}
            style={{ width: `${pose.width}px`, height: `${pose.height}px`, scale: String(scale) }}
          >
            {children}
            <DeviceChrome device={device} pose={pose} isDark={isDark} />
          </div>
        </div>
      </div>
    </main>
  )
}
