import { StatusBar } from '@capacitor/status-bar'
import { useEffect } from 'preact/hooks'
import { isNative } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'

/** Clears a phone's screen of the system's own signs, for as long as the component stands. */
export function useBareScreen() {
  useEffect(() => {
    if (!isNative()) return
    void quietly(() => StatusBar.hide())
    return () => void quietly(() => StatusBar.show())
  }, [])
}
