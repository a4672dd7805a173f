/*
 * Lets the family pick whose stories are shown, one kid's or everybody's. Each press on an option
 * hands the choice to the caller and then closes the sheet, while closing the sheet itself leaves
 * the choice as it was. The sheet keeps no state: the mark follows who, which the caller owns.
 */
import type { ComponentChildren } from 'preact'
import type { CastMember } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { Face } from '../../../kit/Face'
import { CheckIcon } from '../../../kit/icons'
import { Sheet } from '../../../kit/Sheet'
import { heroLabel, kidAgeText } from '../content/kids'
import { Faces } from './KidChip'
import styles from './WhoSheet.module.css'

type WhoSheetProps = {
  kids: CastMember[]
  /**
   * Null stands for all the kids. An id that no kid has leaves every option unmarked.
   */
  who: string | null
  onWho: (kidId: string | null) => void
  onClose: () => void
}

/** Whose stories are shown: those of one kid, or of all of them. */
export default function WhoSheet({ kids, who, onWho, onClose }: WhoSheetProps) {
  const choose = (kidId: string | null) => {
    onWho(kidId)
    onClose()
  }
  // One portrait is enough to give every option its face, so that the rows stay alike. With none,
  // the options get false and leave the space for faces out.
  const hasFaces = kids.some(({ portrait }) => portrait)
  return (
    <Sheet title={translate('st.wel.who')} onClose={onClose}>
      <div class={styles.kids}>
        <Option
          title={translate('st.who.all')}
          line={translate('st.who.allText')}
          isChosen={who === null}
          onPress={() => choose(null)}
        >
          {hasFaces && <Faces kids={kids} />}
        </Option>
        {kids.map((kid) => (
          <Option
            key={kid.id}
            title={heroLabel(kid)}
            line={kid.born ? kidAgeText(kid.born) : undefined}
            isChosen={who === kid.id}
            onPress={() => choose(kid.id)}
          >
            {hasFaces && <Face c={kid} size="lg" />}
          </Option>
        ))}
      </div>
    </Sheet>
  )
}

type OptionProps = {
  title: string
  line?: string
  isChosen: boolean
  onPress: () => void
  children: ComponentChildren
}

/**
 * A missing line or false children draw no element at all, so no empty gap is left.
 */
const Option = ({ title, line, isChosen, onPress, children }: OptionProps) => (
  <button type="button" class={controls.option} aria-pressed={isChosen} onClick={onPress}>
    {children && <span class={styles.faces}>{children}</span>}
    <span class={controls.words}>
      <b>{title}</b>
      {line && <small>{line}</small>}
    </span>
    {isChosen && <CheckIcon class={styles.check} />}
  </button>
)
