/** The devices in which a story can be shown, upright and turned; all in pixels. */

export type Pose = {
  width: number
  height: number
  /** What the device covers at the top, right, bottom and left. */
  inset: readonly [top: number, right: number, bottom: number, left: number]
  island?: 'top' | 'left'
  status?: 'top' | 'right'
  hasHinge?: boolean
}
export type DeviceName = 'tablet' | 'phone' | 'duo'
type DeviceFrame = { radius: number; upright: Pose; turned: Pose }

export const DEVICE_FRAMES: Record<DeviceName, DeviceFrame> = {
  tablet: {
    radius: 18,
    upright: { width: 820, height: 1180, inset: [24, 0, 20, 0], status: 'top' },
    turned: { width: 1180, height: 820, inset: [24, 0, 20, 0], status: 'top' },
  },
  phone: {
    radius: 55,
    upright: { width: 393, height: 852, inset: [59, 0, 34, 0], island: 'top', status: 'top' },
    turned: { width: 852, height: 393, inset: [0, 59, 21, 59], island: 'left' },
  },
  duo: {
    radius: 34,
    upright: { width: 466, height: 678, inset: [82, 84, 34, 0], status: 'right' },
    turned: { width: 951, height: 669, inset: [24, 0, 20, 0], status: 'top', hasHinge: true },
  },
}

const SPACE_ACROSS = 24 + 20
const SPACE_DOWN = 36 + 20

/** How large the device can be drawn beside the toolbar; never larger than it is. */
export const scaleOf = (
  { width, height }: Pose,
  toolbarHeight: number,
  window: { width: number; height: number },
) => Math.min(1, (window.height - toolbarHeight - SPACE_DOWN) / height, (window.width - SPACE_ACROSS) / width)
