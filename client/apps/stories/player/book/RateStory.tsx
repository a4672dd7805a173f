import { createPortal } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import type { TextKey } from '../../../../core/text/catalogue'
import { translate } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { Sheet } from '../../../../kit/Sheet'
import { toggled } from '../../../../kit/toggled'
import { MoonFace } from './MoonFace'
import type { MarkPatch } from './props'
import styles from './RateStory.module.css'

type RateStoryProps = {
  /** The score given earlier. */
  score?: 1 | 2 | 3
  onMark: (patch: MarkPatch) => Promise<unknown>
  onDone: () => void
}

/** What a parent may say about a story that was not liked. */
const STORY_COMPLAINTS = ['long', 'boring', 'scary', 'wrongVoice', 'typos'] as const
type StoryComplaint = (typeof STORY_COMPLAINTS)[number]

const SCORES = [1, 2, 3] as const
/** So that the chosen moon, or the answer to a complaint, is seen before the next thing comes. */
const DONE_MS = 650
const ANSWER_MS = 2_000
const NOTE_LENGTH = 1_000

/** How the story was, in three moons; the smallest one is asked why. */
export function RateStory({ score, onMark, onDone }: RateStoryProps) {
  const [face, setFace] = useState<1 | 2 | 3>()
  const [isAsking, setAsking] = useState(false)
  const [line, setLine] = useState<TextKey>()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  // A complaint is answered before the next thing comes, however soon the sheet has closed.
  const isComplaining = useRef(false)
  const closeSheet = useNestedBack(isAsking, () => {
    setAsking(false)
    if (!isComplaining.current) onDone()
  })

  const send = (patch: MarkPatch) =>
    onMark(patch).then(
      () => true,
      () => {
        setLine('err.network')
        return false
      },
    )

  const choose = async (chosen: 1 | 2 | 3) => {
    clearTimeout(timer.current)
    isComplaining.current = false
    setFace(chosen)
    setLine(undefined)
    if (chosen === 1) setAsking(true)
    const isSent = await send({ score: chosen })
    if (isSent && chosen !== 1) timer.current = setTimeout(onDone, DONE_MS)
  }

  const complain = async (tags: StoryComplaint[], note: string) => {
    isComplaining.current = true
    closeSheet()
    if (await send({ tags, note: note || undefined })) setLine('st.rate.thanks')
    timer.current = setTimeout(onDone, ANSWER_MS)
  }

  const chosen = face ?? score
  return (
    <div class={styles.rate}>
      <p class={styles.ask}>{translate('st.rate.ask')}</p>
      <div class={classes(styles.moons, face && styles.chosen)}>
        {SCORES.map((one) => (
          <button key={one} type="button" aria-pressed={one === chosen} onClick={() => void choose(one)}>
            <MoonFace score={one} />
            {translate(`st.rate.${one}`)}
          </button>
        ))}
      </div>
      {line && <p role={line === 'err.network' ? 'alert' : 'status'}>{translate(line)}</p>}
      {isAsking && createPortal(<ComplaintSheet onClose={closeSheet} onSend={complain} />, document.body)}
    </div>
  )
}

type ComplaintSheetProps = { onClose: () => void; onSend: (tags: StoryComplaint[], note: string) => void }

function ComplaintSheet({ onClose, onSend }: ComplaintSheetProps) {
  const [tags, setTags] = useState<StoryComplaint[]>([])
  const [note, setNote] = useState('')
  return (
    <Sheet title={translate('st.rate.bad')} onClose={onClose} dirty={note.trim() !== ''}>
      <div class={classes(controls.chips, styles.tags)}>
        {STORY_COMPLAINTS.map((tag) => (
          <button
            key={tag}
            type="button"
            class={controls.chip}
            aria-pressed={tags.includes(tag)}
            onClick={() => setTags(toggled(tags, tag))}
          >
            {translate(`st.rate.tag.${tag}`)}
          </button>
        ))}
      </div>
      <textarea
        class={controls.field}
        rows={3}
        maxLength={NOTE_LENGTH}
        placeholder={translate('st.rate.note')}
        aria-label={translate('st.rate.note')}
        value={note}
        onInput={(event) => setNote(event.currentTarget.value.slice(0, NOTE_LENGTH))}
      />
      <button
        type="button"
        class={classes(controls.main, styles.send)}
        disabled={tags.length === 0 && note.trim() === ''}
        onClick={() => onSend(tags, note.trim())}
      >
        {translate('st.rate.send')}
      </button>
    </Sheet>
  )
}
