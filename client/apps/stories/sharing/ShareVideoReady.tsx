export type ShareVideoReadyProps = {
  userId?: string
  covered: boolean
  /** Rises when the share sheet or the player closes. */
  refreshSignal: number
}

export default function ShareVideoReady(_: ShareVideoReadyProps) {
  return null
}
