export default function PhoneUpdates(_: { isCovered: boolean; userId?: string }) {
  return null
}
