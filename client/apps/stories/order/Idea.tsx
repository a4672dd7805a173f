import type { ComponentChildren } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useEscape } from '../../../kit/escape'
import { FitText } from '../../../kit/FitText'
import { useFocusOnReturn } from '../../../kit/focus'
import { BackIcon, ColorIcon } from '../../../kit/icons'
import { CloudDrawing, KiteDrawing } from '../../../kit/placeholderIcons'
import { RoundButton } from '../../../kit/RoundButton'
import { heartOf } from '../art/pictures'
import { isKidRole } from '../content/vocabulary'
import { AboutSheet, ideaOf } from './AboutSheet'
import styles from './Idea.module.css'
import type { OrderState } from './useOrder'

const LABEL_MIN_PX = 10
const LONGEST_IDEA = 200

type IdeaKind = 'own' | 'theme' | 'worry'

/** What the story is about: an idea of one's own, a topic or an everyday worry; nothing is an answer too. */
export function Idea({ order, age }: { order: OrderState; age: number }) {
  const { change, form } = order
  const [editor, setEditor] = useState<IdeaKind>()
  const leave = useNestedBack(editor !== undefined, () => setEditor(undefined))
  useEscape(leave, editor === 'own')
  const topic = ideaOf('theme', form.theme)
  const worry = ideaOf('worry', form.wish)
  const own = worry ? '' : form.wish.trim()

  return (
    <section>
      <div class={styles.head}>
        <h3 class={controls.label}>{translate('st.order.idea')}</h3>
        {editor === 'own' && (
          <RoundButton name={translate('stock.back')} onClick={leave}>
            <BackIcon />
          </RoundButton>
        )}
      </div>
      {editor === 'own' ? (
        <OwnIdea order={order} first={worry ? '' : form.wish} />
      ) : (
        <>
          <div class={styles.ideas} data-same-size>
            <Choice label="st.about.own" value={own} onPress={() => setEditor('own')}>
              <ColorIcon lit={own !== ''} />
            </Choice>
            <Choice
              label="st.about.theme"
              value={form.theme}
              picture={topic?.art}
              heart={topic && heartOf(topic.k)}
              onPress={() => setEditor('theme')}
            >
              <KiteDrawing />
            </Choice>
            <Choice
              label="st.about.worry"
              value={worry?.label ?? ''}
              picture={worry?.art}
              heart={worry && heartOf(worry.k)}
              onPress={() => setEditor('worry')}
            >
              <CloudDrawing />
            </Choice>
          </div>
          <p class={classes(controls.note, styles.hint)}>{translate('st.order.optional')}</p>
        </>
      )}
      {editor === 'theme' && (
        <AboutSheet
          kind="theme"
          age={age}
          value={form.theme}
          onClose={leave}
          onPick={(theme) => {
            change(theme ? { theme, wish: '' } : { theme })
            leave()
          }}
        />
      )}
      {editor === 'worry' && (
        <AboutSheet
          kind="worry"
          age={age}
          value={worry?.label ?? ''}
          onClose={leave}
          onPick={(wish) => {
            change(wish ? { wish, theme: '' } : { wish })
            leave()
          }}
        />
      )}
    </section>
  )
}

type ChoiceProps = {
  label: 'st.about.own' | 'st.about.theme' | 'st.about.worry'
  value: string
  picture?: string
  /** Which part of the picture is shown, in per cent from above. */
  heart?: number
  onPress: () => void
  /** The icon, where there is no picture. */
  children: ComponentChildren
}

const Choice = ({ label, value, picture, heart, onPress, children }: ChoiceProps) => (
  <button type="button" class={styles.idea} aria-pressed={value !== ''} {...useFocusOnReturn(label, onPress)}>
    {picture ? (
      <img src={picture} alt="" draggable={false} style={{ objectPosition: `50% ${heart}%` }} />
    ) : (
      children
    )}
    {value ? (
      <span class={styles.value}>
        <span class={controls.unseen}>{translate(label)}: </span>
        {value}
      </span>
    ) : (
      <FitText min={LABEL_MIN_PX}>{translate(label)}</FitText>
    )}
  </button>
)

/** Begins with the idea that there is; from then on it shows what is typed, be it the name of a worry. */
function OwnIdea({ order, first }: { order: OrderState; first: string }) {
  const [text, setText] = useState(first)
  const field = useRef<HTMLTextAreaElement>(null)
  useEffect(() => field.current?.focus(), [])
  const { form, kidName, named } = order
  const chosenKid = named.find(({ id, role }) => form.heroes.includes(id) && isKidRole(role))
  const name = kidName || chosenKid?.name
  return (
    <textarea
      ref={field}
      class={controls.field}
      rows={3}
      maxLength={LONGEST_IDEA}
      aria-label={translate('st.about.own')}
      placeholder={name ? translate('st.order.ideaPh', { name }) : translate('st.order.ideaPhAny')}
      value={text}
      onInput={({ currentTarget: { value } }) => {
        setText(value)
        order.change({ wish: value, theme: '' })
      }}
    />
  )
}
