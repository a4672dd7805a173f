/*
 * Opens two further screens from the sounds of a message: the shelf with the other sounds, and the
 * night light. One state says which of them is open, so they can't both be. Closing either goes
 * through the function from useNestedBack, which is told when a screen is open and how to close
 * it.
 */
import { createPortal } from 'preact'
import { useState } from 'preact/hooks'
import { ensureDeviceAccount } from '../../../../core/session/deviceAccount'
import { translate } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import { lazyScreen } from '../../../../kit/lazyScreen'
import { LampIcon, NotesIcon } from '../../../../kit/moreIcons'
import { reportSound } from '../../sounds/ownSounds'
import styles from './SoundScreens.module.css'

const SoundShelf = lazyScreen(() => import('../../sounds/SoundShelf'))
const NightLight = lazyScreen(() => import('../../sounds/NightLight'))

/** From the sounds of a message to all the others, and to a light that goes out with the one that plays. */
export function SoundScreens({ isPlaying }: { isPlaying: boolean }) {
  // The light's button needs a playing sound, but the open light doesn't look at isPlaying: it
  // stays when the sound ends.
  const [open, setOpen] = useState<'shelf' | 'light'>()
  const back = useNestedBack(open !== undefined, () => setOpen(undefined))
  return (
    <div class={styles.more}>
      <button type="button" onClick={() => setOpen('shelf')}>
        <NotesIcon />
        {translate('snd.more')}
      </button>
      {isPlaying && (
        <button type="button" onClick={() => setOpen('light')}>
          <LampIcon />
          {translate('snd.light')}
        </button>
      )}
      {open === 'shelf' &&
        createPortal(
          <SoundShelf onClose={back} account={ensureDeviceAccount} report={reportSound} />,
          document.body,
        )}
      {open === 'light' && <NightLight onClose={back} />}
    </div>
  )
}
