import { useEffect, useMemo, useState } from 'preact/hooks'
import { safeHas, safeSet } from '../../../../core/platform/storage'
import { funnelDaily } from '../../../../core/reports/funnel'
import { useLatest } from '../../../../kit/latest'
import { castingSlot } from '../../voices/voices'
import type { SegmentTools } from './BookSegment'
import type { BookProps, ReaderCasting } from './props'
import { createBookSounds } from './sounds'

const HINTED_KEY = 'stories.hinted'

/** What the paragraphs need of the reader; the same record until something in it changes for all of them. */
export function useSegmentTools(
  inputs: BookProps,
  isKid: boolean,
  onRole: (role: string) => void,
): SegmentTools {
  const latest = useLatest({ inputs, onRole })
  const [sounds] = useState(() => createBookSounds((key) => latest.current.inputs.local?.[key]))
  useEffect(() => sounds.close, [])

  const { s, marks = false, ready = false, own } = inputs
  const voices = JSON.stringify(own && !isKid ? voicesOfRoles(own) : {})

  return useMemo(
    () => ({
      cast: s.cast,
      canSay: marks && !isKid,
      isReady: ready,
      voiceOfRole: JSON.parse(voices),
      sounds,
      onSay(index) {
        const { line, playing, onToggle, onFrom } = latest.current.inputs
        if (playing && line === index) {
          onToggle()
          return
        }
        funnelDaily('st-book-say')
        onFrom(index, true, 0)
      },
      onRole: (role) => latest.current.onRole(role),
    }),
    [s.cast, marks, isKid, ready, voices],
  )
}

function voicesOfRoles({ roles, family, casting }: ReaderCasting): Record<string, string> {
  const nameOf = (voice: string) => family.find((one) => one.id === voice)?.name ?? ''
  return Object.fromEntries(roles.map(({ id }) => [id, nameOf(castingSlot(casting, id))]))
}

/** True in the first book opened on this device, if it has names that can be tapped. */
export function useFirstHint(own: ReaderCasting | undefined): boolean {
  const [isFirst] = useState(() => !safeHas(HINTED_KEY))
  useEffect(() => {
    if (isFirst) safeSet(HINTED_KEY, '1')
  }, [])
  return isFirst && Boolean(own?.roles.length)
}
