/*
 * Shows the card on which a hero or a place is made or changed, with the voice recorder opening
 * beside it. `useHero` holds the fields, the saved record and the error in one object, which the
 * wizard or the form shares with its field components. Moving on, recording and closing wait for a
 * save to succeed; after a failure the card stays open and the footer shows the error.
 */
import { useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import controls from '../../../kit/controls.module.css'
import { DeleteAsk } from '../../../kit/DeleteAsk'
import { Failure } from '../../../kit/Failure'
import { TrashIcon } from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { FamilyRecorder } from '../voices/FamilyRecorder'
import { usePlayback } from '../voices/playback'
import { Description, KidFields, NameField, RoleChips, RoleGrid } from './fields'
import styles from './HeroCard.module.css'
import { Portrait } from './Portrait'
import type { HeroCardProps } from './props'
import { type Hero, useHero } from './useHero'
import { Voice } from './Voice'

type Part = Pick<HeroCardProps, 'onClose'> & { hero: Hero; onRecord: () => void }

/** A hero or a place of the family's stories: made in three steps, changed in one form. */
export default function HeroCard({ edit, onClose, onSaved }: HeroCardProps) {
  const hero = useHero({ edit, onSaved })
  const [isRecording, setRecording] = useState(false)
  // Both ways out of the recorder, done and close, use the function returned here; the delete
  // question in the form is closed the same way.
  const leaveRecorder = useNestedBack(isRecording, () => setRecording(false))
  const { saved } = hero

  const parts = {
    hero,
    onClose,
    // The recorder needs a saved member, and a new hero has none yet. So the fields are saved
    // first, and a failed save leaves the recorder shut.
    onRecord: async () => {
      if (await hero.save()) setRecording(true)
    },
  }
  // The choice rests on `edit` and not on `hero.saved`: the wizard saves on its way to the last
  // step, and turning into the form there would cut it short. A new place has no wizard and goes
  // straight to the form.
  return (
    <>
      {edit.id === undefined && edit.kind === 'hero' ? (
        <Wizard {...parts} hasRole={edit.role !== undefined} />
      ) : (
        <Form {...parts} />
      )}
      {isRecording && saved && (
        <FamilyRecorder hero={saved} onKept={hero.take} onDone={leaveRecorder} onClose={leaveRecorder} />
      )}
    </>
  )
}

function Wizard({ hero, onClose, onRecord, hasRole }: Part & { hasRole: boolean }) {
  // Step 0 asks for the role, 1 for the name and details, 2 offers portrait and voice. A role that
  // is already given skips the first question.
  const [step, setStep] = useState(hasRole ? 1 : 0)
  const playback = usePlayback()
  const { fields, change, isBusy } = hero

  // The request is already running when it arrives here as `next`. If it fails with a blank name,
  // the wizard returns to step 1, the only one with a name field; otherwise it stays where it is.
  const go = async (next: Promise<unknown>, then: () => void) => {
    playback.stop()
    if (await next) then()
    // What is missing is asked for on the page of the name.
    else if (!fields.name.trim()) setStep(1)
  }
  // Indexed by step. Step 0 has no entry and therefore no footer, because choosing a role moves on
  // by itself.
  const forward = [
    undefined,
    { label: translate('a11y.next'), press: () => go(hero.saveAndDraw(), () => setStep(2)) },
    { label: translate('act.done'), press: () => go(hero.save(), onClose) },
  ][step]

  return (
    <Sheet
      title={`${translate('st.world.addHero')}\u00a0· ${translate('st.card.step', { n: step + 1 })}`}
      page={step}
      onClose={onClose}
      dirty={hero.isChanged}
      tall="phone"
      footer={
        forward && (
          <>
            <Failure text={hero.error} />
            <div class={styles.steps}>
              <button
                type="button"
                class={controls.second}
                disabled={isBusy}
                onClick={() => {
                  // Going back saves nothing. From step 1 it leads to the role question, even if
                  // the wizard began after it.
                  playback.stop()
                  setStep(step - 1)
                }}
              >
                {translate('a11y.back')}
              </button>
              <button type="button" class={controls.main} disabled={isBusy} onClick={forward.press}>
                {forward.label}
              </button>
            </div>
          </>
        )
      }
    >
      {step === 0 && (
        <>
          <h3 class={styles.question}>{translate('st.card.whoAsk')}</h3>
          <RoleGrid
            onRole={(role) => {
              change({ role })
              setStep(1)
            }}
          />
        </>
      )}
      {step === 1 && (
        <>
          <h3 class={styles.question}>{translate('st.card.nameAsk')}</h3>
          <NameField hero={hero} hasFocus />
          <KidFields hero={hero} />
          <Description hero={hero} />
        </>
      )}
      {step === 2 && (
        <>
          <Portrait hero={hero} />
          <Voice hero={hero} playback={playback} onRecord={onRecord} />
        </>
      )}
    </Sheet>
  )
}

function Form({ hero, onClose, onRecord }: Part) {
  const { kind, saved, isBusy } = hero
  const isHero = kind === 'hero'
  const [isAsking, setAsking] = useState(false)
  const keep = useNestedBack(isAsking, () => setAsking(false))
  const playback = usePlayback()
  // Heroes reach this through the delete question, places directly from the button. The question
  // closes before the request, so after a failure the form is in view again with the error in its
  // footer.
  const remove = async () => {
    keep()
    if (await hero.remove()) onClose()
  }

  return (
    <>
      <Sheet
        title={titleOf(hero)}
        onClose={onClose}
        dirty={hero.isChanged}
        wide
        tall="phone"
        footer={
          <>
            <Failure text={hero.error} />
            <button
              type="button"
              class={controls.main}
              disabled={isBusy}
              onClick={async () => {
                // Uses the same call as the wizard's second step, and closes the card only if it
                // succeeds.
                if (await hero.saveAndDraw()) onClose()
              }}
            >
              {translate('act.save')}
            </button>
          </>
        }
      >
        <div class={styles.form}>
          <div>
            <Portrait hero={hero}>
              <NameField hero={hero} />
            </Portrait>
          </div>
          <div>
            {isHero && <RoleChips hero={hero} />}
            <KidFields hero={hero} />
            <Description hero={hero} />
            {isHero && <Voice hero={hero} playback={playback} onRecord={onRecord} />}
            {saved && (
              <button
                type="button"
                class={styles.delete}
                disabled={isBusy}
                onClick={isHero ? () => setAsking(true) : remove}
              >
                <TrashIcon />
                {translate('act.delete')}
              </button>
            )}
          </div>
        </div>
      </Sheet>
      {isAsking && (
        <DeleteAsk
          title={translate('st.card.deleteAsk')}
          what={translate('st.card.deleteText')}
          onKeep={keep}
          onDelete={remove}
        />
      )}
    </>
  )
}

function titleOf({ kind, saved }: Hero): string {
  // Takes the saved name, so the title doesn't follow the typing. A place is never titled by its
  // name: it shows one of two fixed texts, depending on whether it was saved.
  if (kind === 'hero') return saved?.name || translate('st.card.hero')
  return translate(saved ? 'st.card.place' : 'st.world.addPlace')
}
