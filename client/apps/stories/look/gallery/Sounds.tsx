/** The screens of the sleep sounds, which only messages of the support lead to. */

import { useState } from 'preact/hooks'
import { useNestedBack } from '../../../../kit/back'
import controls from '../../../../kit/controls.module.css'
import { useOverlay } from '../../../../kit/overlay'
import NightLight from '../../sounds/NightLight'
import SoundShelf from '../../sounds/SoundShelf'
import styles from './Gallery.module.css'

type Screen = 'shelf' | 'light'

/**
 * The default lets a caller pass a missing name, which is then no screen; after a true answer the
 * name can be given to `first`.
 */
export const isSoundScreen = (name = ''): name is Screen => name === 'shelf' || name === 'light'

export function Sounds({ first }: { first: Screen }) {
  useOverlay()
  // `first` counts only when mounting; later the buttons decide, and `undefined` leaves just the
  // two of them.
  const [open, setOpen] = useState<Screen | undefined>(first)
  // Tied to the shelf alone: the night light closes by setting the state itself.
  const back = useNestedBack(open === 'shelf', () => setOpen(undefined))
  // Does nothing, and stands in for both callbacks that the shelf is given.
  const account = async () => {}
  return (
    <main class={styles.page}>
      <button type="button" class={controls.main} onClick={() => setOpen('shelf')}>
        Звуки
      </button>
      <button type="button" class={controls.second} onClick={() => setOpen('light')}>
        Ночник
      </button>
      {open === 'shelf' && <SoundShelf onClose={back} account={account} report={account} />}
      {open === 'light' && <NightLight onClose={() => setOpen(undefined)} />}
    </main>
  )
}
