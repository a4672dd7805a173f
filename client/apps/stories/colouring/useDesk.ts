/*
 * Joins the parts of the colouring screen around one state, `way`: what is chosen, for paint or
 * print, and which mode shows. The choice made from `picks` goes into `way`, from there to
 * `usePage`, and the painting that comes back feeds `useOutput`. `colours` is shared, since both
 * the picked picture and the loaded page lay out colours in it.
 */
import { useState } from 'preact/hooks'
import type { ColoringLevel } from '../../../../shared/stories/records'
import { coloringLevel } from '../content/vocabulary'
import type { ColoringProps } from './props'
import { pageShape } from './readiness'
import type { Kit } from './Tray'
import { useTurning } from './turning'
import { useColours } from './useColours'
import { useOutput } from './useOutput'
import { usePage } from './usePage'
import { usePicks } from './usePicks'
import { arrive, choosePage, isChosen, turnPage, type Way } from './way'

export type Desk = ReturnType<typeof useDesk>

/** All that lies before the child: the pictures to choose from, the page, and what it is painted with. */
export function useDesk(props: ColoringProps) {
  const { drawing, age, ages } = props
  // The youngest child sets the level: ages 4 and 7 give that of 4. An empty list falls back to
  // `age`, as `Math.min()` of nothing is Infinity.
  const [way, setWay] = useState<Way>(() => ({
    mode: drawing ? 'wait' : 'look',
    isForPrint: false,
    level: coloringLevel(ages.length > 0 ? Math.min(...ages) : age),
    hasEntrance: false,
  }))
  const { mode, isForPrint, choice, level } = way
  const [kit, setKit] = useState<Kit>({ tool: 'fill', size: 1 })
  const colours = useColours()
  const picks = usePicks(props, mode === 'look', level, colours)
  const page = usePage({ choice, drawing, colours, sheetOf: picks.sheetOf, onSaved: props.onSaved })
  const { painting } = page
  const output = useOutput(painting)

  const isTurnable = choice !== undefined && !isForPrint && mode !== 'look'
  // A page with paint on it keeps its shape when the window turns; another shape is another page
  // to load.
  const turn = useTurning(isTurnable, () => {
    if (!painting || painting.isUntouched()) setWay((last) => turnPage(last, pageShape()))
  })

  function choose(chosen: ColoringLevel, isPrint: boolean) {
    const source = picks.page
    if (!source) return
    const next = { source, level: chosen, shape: pageShape() }
    const isOpen = isChosen(way, next)
    output.setTrouble(undefined)
    // A page that is open already is printed straight away. Otherwise the new way has to load it
    // first, and `arrived` prints it.
    if (isPrint && isOpen && painting) return void output.print(false)
    if (isOpen && page.error) page.retry()
    if (!isPrint) setKit({ tool: 'fill', size: kit.size })
    setWay(choosePage(way, next, isPrint))
  }

  return {
    ...way,
    picks,
    page,
    output,
    colours,
    kit,
    setKit,
    turn,
    /** Paints or prints the picture that is looked at. */
    choose,
    arrived(wasRevealed: boolean) {
      setWay((last) => arrive(last, wasRevealed))
      if (isForPrint) void output.print(false)
    },
    lookAgain: () => setWay((last) => ({ ...last, mode: 'look' })),
  }
}
