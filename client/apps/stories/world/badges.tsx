import { useState } from 'preact/hooks'
import type { WorldRef } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'

/** The way from a story to the world it happens in. */
export function WorldOpenRow({ w, onOpen }: { w: WorldRef; onOpen: (worldId: string) => void }) {
  return (
    <button type="button" class={controls.chip} onClick={() => onOpen(w.id)}>
      {translate('st.realm.open', { title: w.title })}
    </button>
  )
}

/** What a world offers when one of its stories is over. */
export function WorldEndCard(props: {
  w: WorldRef
  /** It lies over a picture. */
  glass?: boolean
  onOpen: (worldId: string) => void
  onWait: (isWaiting: boolean) => Promise<unknown>
}) {
  const { w, onOpen, onWait } = props
  const [isWaiting, setWaiting] = useState(w.waiting === true)
  const toggle = () => {
    setWaiting(!isWaiting)
    onWait(!isWaiting).catch(() => setWaiting(isWaiting))
  }
  return (
    <div>
      <WorldOpenRow w={w} onOpen={onOpen} />
      <button type="button" class={controls.chip} aria-pressed={isWaiting} onClick={toggle}>
        {translate(isWaiting ? 'st.realm.waitingShort' : 'st.realm.waitShort')}
      </button>
    </div>
  )
}
