import { useEffect, useMemo, useState } from 'preact/hooks'
import type { Story } from '../../../../../shared/stories/records'
import { safeHas, safeSet } from '../../../../core/platform/storage'
import { funnelDaily } from '../../../../core/reports/funnel'
import { useLatest } from '../../../../kit/latest'
import type { SegmentTools } from './BookSegment'
import type { BookProps, ReaderCasting } from './props'
import { createBookSounds } from './sounds'

const HINTED_KEY = 'stories.hinted'

/** The story, its voice line by line, and who could speak. */
type Said = Pick<
  BookProps,
  's' | 'own' | 'local' | 'marks' | 'ready' | 'line' | 'playing' | 'onToggle' | 'onFrom'
>

/** What the paragraphs need of the reader; the same record until something in it changes for all of them. */
export function useSegmentTools(
  inputs: Said,
  isKid: boolean,
  hasSayRoom: boolean,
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
      hasSayRoom,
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
    [s.cast, marks, isKid, hasSayRoom, ready, voices],
  )
}

function voicesOfRoles({ roles, family, casting }: ReaderCasting): Record<string, string> {
  const nameOf = (voice: string) => family.find((one) => one.id === voice)?.name ?? ''
  return Object.fromEntries(roles.map(({ id }) => [id, nameOf(casting.parts[id] ?? '')]))
}

/** In the first book opened on this device, the first paragraph over which a name can be tapped. */
export function useFirstHint({ segments }: Story, own: ReaderCasting | undefined): number | undefined {
  const [isFirst] = useState(() => !safeHas(HINTED_KEY))
  useEffect(() => {
    if (isFirst && own) safeSet(HINTED_KEY, '1')
  }, [])
  if (!isFirst || !own) return undefined
  const names = new Set(own.roles.map(({ id }) => id))
  const first = segments.findIndex(({ speaker = '' }) => names.has(speaker))
  return first < 0 ? undefined : first
}
