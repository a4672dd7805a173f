import { createPortal } from 'preact'
import { useState } from 'preact/hooks'
import { ensureDeviceAccount } from '../../../../core/session/deviceAccount'
import { translate } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { lazyScreen } from '../../../../kit/lazyScreen'
import { LampIcon, NotesIcon } from '../../../../kit/moreIcons'
import { reportSound } from '../../sounds/ownSounds'

const SoundShelf = lazyScreen(() => import('../../sounds/SoundShelf'))
const NightLight = lazyScreen(() => import('../../sounds/NightLight'))

const look = classes(controls.chip, controls.onPage)

/** From the sounds of a message to all the others, and to a light that goes out with the one that plays. */
export function SoundScreens({ isPlaying }: { isPlaying: boolean }) {
  const [open, setOpen] = useState<'shelf' | 'light'>()
  const back = useNestedBack(open !== undefined, () => setOpen(undefined))
  return (
    <div class={controls.chips}>
      <button type="button" class={look} onClick={() => setOpen('shelf')}>
        <NotesIcon />
        {translate('snd.more')}
      </button>
      {isPlaying && (
        <button type="button" class={look} onClick={() => setOpen('light')}>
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
