/** What a child paints with: colours like beads, four tools, four sizes. */

import type { ComponentChildren } from 'preact'
import { useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { chooseByKey, moveByKey, tabStopOf } from '../../../kit/choiceKeys'
import { classes } from '../../../kit/classes'
import { PlusIcon } from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { EXTENDED_PALETTE, WHITE } from './colours'
import { SIZE_STEPS, TOOLS, type Tool } from './hand'
import styles from './Tray.module.css'
import { TOOL_PICTURES } from './toolPictures'
import type { Colours } from './useColours'

const SHOWN = 8

export type Kit = { tool: Tool; size: number }

type TrayProps = {
  colours: Colours
  kit: Kit
  onKit: (kit: Kit) => void
}

export function Tray({ colours, kit, onKit }: TrayProps) {
  const { tool, size } = kit
  const isSizeless = tool === 'fill'
  return (
    <div class={styles.tray} style={{ '--c': colours.current }}>
      <Beads colours={colours} />
      <div class={styles.hand}>
        <div
          class={styles.tools}
          role="radiogroup"
          aria-label={translate('st.color.tools')}
          onKeyDown={chooseByKey}
        >
          {TOOLS.map((one) => (
            <Choice
              key={one}
              name={translate(`st.color.${one}`)}
              isChosen={one === tool}
              onChoose={() => onKit({ tool: one, size })}
            >
              <svg viewBox="0 0 44 84" aria-hidden="true">
                {TOOL_PICTURES[one]}
              </svg>
            </Choice>
          ))}
        </div>
        <div
          class={classes(
            styles.sizes,
            tool === 'eraser' && styles.grey,
            colours.current === WHITE && styles.pale,
          )}
          role="radiogroup"
          aria-label={translate('st.color.size')}
          inert={isSizeless}
          onKeyDown={chooseByKey}
        >
          {SIZE_STEPS.map((_, step) => (
            <Choice
              key={step}
              name={`${translate('st.color.size')} ${step + 1}`}
              isChosen={step === size}
              style={{ '--d': (5 + 5 * (step + 1)) / 36 }}
              onChoose={() => onKit({ tool, size: step })}
            >
              <i />
            </Choice>
          ))}
        </div>
      </div>
    </div>
  )
}

function Beads({ colours }: { colours: Colours }) {
  const { current, recent, pick } = colours
  const [isOpen, setOpen] = useState(false)
  const close = useNestedBack(isOpen, () => setOpen(false))
  const shown = [...recent.filter((colour) => colour !== WHITE).slice(0, SHOWN), WHITE]
  return (
    <>
      <div class={styles.beads} style={{ '--last': shown.length }}>
        <div
          class={styles.recent}
          role="radiogroup"
          aria-label={translate('st.color.recent')}
          onKeyDown={chooseByKey}
        >
          {shown.map((colour, place) => (
            <Bead key={colour} {...{ colour, place, current }} all={shown} onPick={pick} />
          ))}
        </div>
        <button
          type="button"
          class={classes(styles.bead, styles.more, shown.length % 2 === 1 && styles.low)}
          style={{ '--n': shown.length }}
          aria-label={translate('st.color.more')}
          aria-expanded={isOpen}
          onClick={() => setOpen(true)}
        >
          <PlusIcon />
        </button>
      </div>
      {isOpen && (
        <Sheet title={translate('st.color.more')} wide onClose={close}>
          {/* A chosen colour closes the box, so that the keys only lead to it. */}
          <div
            class={styles.box}
            role="radiogroup"
            aria-label={translate('st.color.more')}
            onKeyDown={moveByKey}
          >
            {EXTENDED_PALETTE.map((colour, place) => (
              <Bead
                key={colour}
                {...{ colour, place, current }}
                all={EXTENDED_PALETTE}
                onPick={() => {
                  pick(colour)
                  close()
                }}
              />
            ))}
          </div>
        </Sheet>
      )}
    </>
  )
}

type BeadProps = {
  colour: string
  place: number
  current: string
  /** The colours beside it. */
  all: readonly string[]
  onPick: (colour: string) => void
}

const Bead = ({ colour, place, current, all, onPick }: BeadProps) => (
  <Choice
    name={translate('st.color.nth', { n: place + 1 })}
    class={classes(styles.bead, place % 2 === 1 && styles.low, colour === WHITE && styles.white)}
    style={{ '--p': colour, '--n': place }}
    isChosen={colour === current}
    isTabStop={colour === tabStopOf(all, current)}
    onChoose={() => onPick(colour)}
  />
)

type ChoiceProps = {
  name: string
  class?: string
  style?: Record<string, string | number>
  isChosen: boolean
  /** Tab reaches it. */
  isTabStop?: boolean
  onChoose: () => void
  children?: ComponentChildren
}

const Choice = ({ name, class: look, isChosen, isTabStop = isChosen, onChoose, ...rest }: ChoiceProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a button shows its whole ground as one choice
  <button
    type="button"
    role="radio"
    class={look}
    style={rest.style}
    aria-label={name}
    aria-checked={isChosen}
    tabIndex={isTabStop ? 0 : -1}
    onClick={onChoose}
  >
    {rest.children}
  </button>
)
