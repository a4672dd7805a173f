import { useEffect, useRef, useState } from 'preact/hooks'
import type { CastMember } from '../../../../shared/stories/records'
import { blobToBase64, downscaleImage } from '../../../core/platform/images'
import { pause, quietly } from '../../../core/platform/jobs'
import { MINUTE_MS } from '../../../core/platform/spans'
import { NetError } from '../../../core/request/errors'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { translate } from '../../../core/text/catalogue'
import { useFocusKept } from '../../../kit/focus'
import { deleteCastMember, drawPortrait, portraitJobs, updateCastMember } from '../content/cast'
import { storyErrorText } from '../content/errorText'
import { readCast } from '../content/kidUpload'
import { memberMaker } from '../content/memberMaker'
import { withRetry } from '../content/retry'
import { bodyOf, describedBy, fieldsOf, type HeroFields, needsPortrait } from './hero'
import type { HeroCardProps } from './props'

const LONGEST_PHOTO_SIDE = 1024
const LOOK_EVERY_MS = 3_000
const LONGEST_LATE_MS = MINUTE_MS

/** A member of the cast on its card: what is typed, what is saved, and the portrait on its way. */
export function useHero({ edit, onSaved }: Pick<HeroCardProps, 'edit' | 'onSaved'>) {
  const { kind } = edit
  const [saved, setSaved] = useState(() => (edit.id === undefined ? undefined : edit))
  const [fields, setFields] = useState(() => fieldsOf(edit))
  const [isBusy, setBusy] = useState(false)
  const [isDrawing, setDrawing] = useState(() => edit.id !== undefined && portraitJobs.has(edit.id))
  const [error, setError] = useState('')
  const [make] = useState(memberMaker)
  useFocusKept(isBusy)
  /** A portrait whose answer got lost: the words or the photo it was to be drawn from. */
  const lostPortrait = useRef<string>(undefined)

  const takePortrait = ({ portrait }: CastMember) =>
    // The rest of the answer is as old as the drawing took.
    setSaved((now) => now && { ...now, portrait })

  useEffect(() => {
    const job = edit.id !== undefined && portraitJobs.get(edit.id)
    if (!job) return
    const settle = () => setDrawing(false)
    job.then(takePortrait, () => {}).then(settle)
  }, [])

  /** Runs a request; its failure is told on the card. */
  async function run<Answer>(job: () => Promise<Answer>): Promise<Answer | undefined> {
    setBusy(true)
    setError('')
    try {
      return await job()
    } catch (failure) {
      setError(storyErrorText(failure))
      return undefined
    } finally {
      setBusy(false)
    }
  }

  /** The saved member, or nothing when it wasn't saved. */
  async function save(): Promise<CastMember | undefined> {
    const body = bodyOf(kind, fields, saved)
    if (!body.name) {
      setError(translate('st.card.noName'))
      return undefined
    }
    return run(async () => {
      await ensureDeviceAccount()
      const answer = saved ? await updateCastMember(saved.id, body) : await make(body)
      setSaved(answer)
      onSaved()
      return answer
    })
  }

  /** Goes on when the card closes; the next one finds it. */
  async function draw(member: CastMember, photo?: string) {
    const source = photo ?? describedBy(kind, member)
    setDrawing(true)
    setError('')
    try {
      const lost = lostPortrait.current === source ? await findPortrait(member) : undefined
      lostPortrait.current = undefined
      takePortrait(lost ?? (await drawPortrait(member.id, photo)))
    } catch (failure) {
      const isLost = failure instanceof NetError && failure.sent
      const late = isLost ? await quietly(() => awaitPortrait(member)) : undefined
      if (late) takePortrait(late)
      else {
        if (isLost) lostPortrait.current = source
        setError(storyErrorText(failure))
      }
    }
    setDrawing(false)
    onSaved()
  }

  return {
    kind,
    saved,
    fields,
    isBusy,
    isDrawing,
    error,
    change(change: Partial<HeroFields>) {
      setFields((now) => ({ ...now, ...change }))
      setError('')
    },
    isChanged: (['name', 'look', 'traits'] as const).some((key) => fields[key] !== fieldsOf(edit)[key]),
    isDescribed: describedBy(kind, fields).trim() !== '',
    save,

    /** Saves, and draws the portrait anew when the words for it have changed. */
    async saveAndDraw() {
      const isDue = !isDrawing && needsPortrait(kind, fields, saved)
      const member = await save()
      if (member && isDue) void draw(member)
      return member
    },
    async redraw() {
      const member = await save()
      if (member) await draw(member)
    },
    async drawFrom(photo: File) {
      const picture = await run(async () => blobToBase64(await downscaleImage(photo, LONGEST_PHOTO_SIDE)))
      const member = picture && (saved ?? (await save()))
      if (member) await draw(member, picture)
    },
    /** The service has changed the member by another way. */
    take(changes: Partial<CastMember>) {
      setSaved((now) => now && { ...now, ...changes })
      onSaved()
    },
    /** Tells whether the member is gone. */
    async remove(): Promise<boolean> {
      if (!saved) return false
      const isGone = await run(async () => {
        await deleteCastMember(saved.id)
        return true
      })
      if (isGone) onSaved()
      return isGone ?? false
    },
  }
}

/** The phone was locked, or the line broke, while the portrait was drawn: it may need a little longer. */
async function awaitPortrait(member: CastMember): Promise<CastMember | undefined> {
  const lostAt = Date.now()
  for (;;) {
    const drawn = await withRetry(() => findPortrait(member))
    if (drawn || Date.now() - lostAt > LONGEST_LATE_MS) return drawn
    await pause(LOOK_EVERY_MS)
  }
}

/** A portrait that was drawn although its answer got lost. */
async function findPortrait({ id, portrait }: CastMember): Promise<CastMember | undefined> {
  const now = (await readCast()).find((member) => member.id === id)
  return now?.portrait && now.portrait !== portrait ? now : undefined
}

export type Hero = ReturnType<typeof useHero>
