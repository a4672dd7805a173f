/*
 * Leads a parent through the survey in a sheet, one question to a page, and keeps all the answers
 * in one state object until the end. Each choice goes through `change`, and the button stays
 * disabled until the page has what it needs. What was picked on the second and third pages decides
 * whether the fourth asks about English. The last button marks the survey as done, shows the
 * thanks and hands the answer to the delivery, without waiting for it.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import {
  ENGLISH_LEVELS,
  type EnglishLevel,
  POLL_LIKES,
  POLL_MISSING,
  POLL_NOTE_MAX,
  POLL_OTHER_MAX,
  POLL_PROBLEMS,
  POLL_USES,
  type PollAnswer,
  type PollMissing,
  type PollUse,
} from '../../../../shared/stories/poll'
import { appVersion, isNative, newUuid } from '../../../core/platform/app'
import { hapticParty } from '../../../core/platform/device'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { CheckIcon, HeartIcon } from '../../../kit/icons'
import { Sheet } from '../../../kit/Sheet'
import { toggled } from '../../../kit/toggled'
import { Confetti } from './Confetti'
import { submitPollAnswer } from './delivery'
import { markPollDone, type PollOccasion } from './invitation'
import styles from './Poll.module.css'

/**
 * Steps count from 1; the one after the last, 5, is the page with the thanks.
 */
const STEPS = 4

/** Whoever names one of these is asked how well the child knows English. */
const ENGLISH_TRIGGERS: readonly (PollMissing | PollUse)[] = [
  'english',
  'easyEnglish',
  'bilingual',
  'language',
]

type Answers = Pick<PollAnswer, 'missing' | 'other' | 'note' | 'english'> & {
  /**
   * A list of its own that takes problems and likes alike, as the occasion decides which of them
   * the first page offers.
   */
  first: PollAnswer['first'][number][]
  job?: PollUse
}

const NOTHING_YET: Answers = { first: [], missing: [], other: '', english: null, note: '' }

/** Four questions about the app, one after another, and the thanks for their answers. */
export default function Poll({ kind, why, onClose }: PollOccasion & { onClose: () => void }) {
  const [step, setStep] = useState(1)
  const [answers, setAnswers] = useState(NOTHING_YET)
  const { first, missing, job, english, other, note } = answers
  // Builds on the answers of this render, so a second call before the next render would undo the
  // first. Put what changes together into one call.
  const change = (part: Partial<Answers>) => setAnswers({ ...answers, ...part })
  // `job` is undefined until the third page is answered, so it is checked before the look-up.
  const asksForEnglish = [...missing, job].some((answer) => answer && ENGLISH_TRIGGERS.includes(answer))

  // One entry for each step, read as true or false: an empty list has length 0 and keeps the
  // button disabled. The last page needs an answer only where it asks for English; the note may
  // stay empty.
  const isAnswered = [first.length, missing.length, job, !asksForEnglish || english][step - 1]

  function send() {
    // The third page can't be left without a `job`, so this is mostly for the type, which the
    // answer requires.
    if (!job) return
    // Comes before the sending, so the family isn't invited again even when the network fails.
    markPollDone()
    setStep(STEPS + 1)
    hapticParty()
    // Answers that depend on another go along only while that one stands: whoever picks 'else',
    // writes something and then takes 'else' back sends an empty `other`, though the words are
    // still in the state.
    void submitPollAnswer({
      id: newUuid(),
      kind,
      why,
      first,
      missing,
      job,
      english: asksForEnglish ? english : null,
      other: missing.includes('else') ? other.trim() : '',
      note: note.trim(),
      version: appVersion(),
      platform: isNative() ? 'app' : 'web',
    })
  }

  // No `step` beyond the last may get past here, as the titles below know only the four questions.
  if (step > STEPS) {
    return (
      <Sheet title={translate('st.poll.thanks')} page={step} onClose={onClose}>
        <div class={styles.page}>
          <div class={styles.thanks}>
            <span class={classes(styles.heart, controls.softPeach)}>
              <HeartIcon lit />
            </span>
            <p>{translate(kind === 'risk' ? 'st.poll.thanksRisk' : 'st.poll.thanksLike')}</p>
          </div>
        </div>
        <Confetti />
      </Sheet>
    )
  }

  // In the order of the steps. The last title depends on the answers given before, so it is worked
  // out on each render.
  const titles = [
    kind === 'risk' ? 'st.poll.title.risk' : 'st.poll.q.like',
    kind === 'risk' ? 'st.poll.q.missRisk' : 'st.poll.q.missLike',
    'st.poll.q.job',
    asksForEnglish ? 'st.poll.q.en' : 'st.poll.q.change',
  ] as const
  // The `key` on the page builds it anew for each step, so no field or scroll position is carried
  // over from the question before. The button moves one step on until the last, where it sends.
  return (
    <Sheet
      title={translate(titles[step - 1] ?? titles[0])}
      page={step}
      onClose={onClose}
      dirty={first.length > 0}
      footer={
        <div class={styles.footer}>
          <span>{translate('st.poll.step', { n: step, total: STEPS })}</span>
          <button
            type="button"
            class={controls.main}
            disabled={!isAnswered}
            onClick={step < STEPS ? () => setStep(step + 1) : send}
          >
            {translate(step < STEPS ? 'st.poll.next' : 'st.poll.send')}
          </button>
        </div>
      }
    >
      <div key={step} class={styles.page}>
        {step === 1 && kind === 'risk' && (
          <Options
            all={POLL_PROBLEMS}
            picked={first}
            textOf={(option) => translate(`st.poll.risk.${option}`)}
            onPick={(option) => change({ first: toggled(first, option) })}
          />
        )}
        {step === 1 && kind === 'like' && (
          <Options
            all={POLL_LIKES}
            picked={first}
            textOf={(option) => translate(`st.poll.like.${option}`)}
            onPick={(option) => change({ first: toggled(first, option) })}
          />
        )}
        {step === 2 && (
          <Options
            all={POLL_MISSING}
            picked={missing}
            textOf={(option) => translate(`st.poll.miss.${option}`)}
            onPick={(option) => change({ missing: toggled(missing, option) })}
          />
        )}
        {step === 2 && missing.includes('else') && (
          <Words
            isAdded
            label={translate('st.poll.otherHint')}
            placeholder={translate('st.poll.otherHint')}
            rows={2}
            longest={POLL_OTHER_MAX}
            value={other}
            onChange={(text) => change({ other: text })}
          />
        )}
        {step === 3 && (
          <Options
            all={POLL_USES}
            picked={[job]}
            textOf={(option) => translate(`st.poll.job.${option}`)}
            onPick={(option) => change({ job: option })}
          />
        )}
        {step === 4 && asksForEnglish && (
          <Options<EnglishLevel>
            all={ENGLISH_LEVELS}
            picked={[english]}
            textOf={(option) => translate(`st.poll.en.${option}`)}
            onPick={(option) => change({ english: option })}
          />
        )}
        {step === 4 && (
          <Words
            label={translate('st.poll.noteLabel')}
            placeholder={translate(asksForEnglish ? 'st.poll.noteEn' : 'st.poll.note')}
            rows={3}
            longest={POLL_NOTE_MAX}
            value={note}
            onChange={(text) => change({ note: text })}
          />
        )}
      </div>
    </Sheet>
  )
}

type OptionsProps<Option> = {
  all: readonly Option[]
  /**
   * Loosely typed, so that a single choice can be passed as a list of one even while it is still
   * undefined or null.
   */
  picked: readonly unknown[]
  textOf: (option: Option) => string
  onPick: (option: Option) => void
}

/**
 * Serves questions with one answer and with several: the caller's `onPick` either toggles the
 * option in a list or replaces the one before. With one answer, a second tap therefore doesn't
 * take it back.
 */
const Options = <Option extends string>({ all, picked, textOf, onPick }: OptionsProps<Option>) => (
  <div class={controls.chips}>
    {all.map((option) => (
      <button
        key={option}
        type="button"
        class={classes(controls.chip, styles.option)}
        aria-pressed={picked.includes(option)}
        onClick={() => onPick(option)}
      >
        {textOf(option)}
        {picked.includes(option) && (
          <span class={styles.mark}>
            <CheckIcon />
          </span>
        )}
      </button>
    ))}
  </div>
)

type WordsProps = {
  /** An answer has just called for it: it may have come below the edge. */
  isAdded?: boolean
  label: string
  placeholder: string
  rows: number
  /**
   * Handed to the field as `maxLength`, which limits what can be typed.
   */
  longest: number
  value: string
  onChange: (text: string) => void
}

function Words({ isAdded, label, placeholder, rows, longest, value, onChange }: WordsProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  // Runs once, when the field is first in the page and before it is painted, so the parent doesn't
  // see it jump.
  useLayoutEffect(() => {
    // 'nearest' scrolls no further than needed, and not at all when the field is already in full
    // view.
    if (isAdded) field.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return (
    <textarea
      ref={field}
      class={classes(controls.field, styles.words)}
      aria-label={label}
      placeholder={placeholder}
      rows={rows}
      maxLength={longest}
      value={value}
      onInput={({ currentTarget }) => onChange(currentTarget.value)}
    />
  )
}
