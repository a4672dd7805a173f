/*
 * Shows the settings of an order as a row of chips, each bearing its present value, with one
 * shared panel below for the option that is open. Which option is open is decided by the parent: a
 * press only reports a name, and the parent answers with a new `open`. The choices themselves go
 * straight into the order state, and the chips then show them on the next render. The style is the
 * exception, as it opens a page of its own instead of the panel.
 */
import type { ComponentChildren } from 'preact'
import { useId } from 'preact/hooks'
import { dirOf, LANGUAGE_NAMES } from '../../../../shared/i18n/languages'
import type { StoryStyle } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useFocusOnReturn } from '../../../kit/focus'
import { MicIcon, TellerIcon } from '../../../kit/icons'
import { GlobeIcon, LengthIcon, PlaceIcon, PlusIcon } from '../../../kit/moreIcons'
import { Segmented } from '../../../kit/Segmented'
import { STORY_LENGTHS } from '../content/vocabulary'
import { VoiceCard, VoiceRow } from '../voices/VoiceChoices'
import { TELLER } from './draft'
import styles from './Options.module.css'
import { StyleImage } from './StylePage'
import { styleName } from './styleList'
import type { OrderState } from './useOrder'

/**
 * `style` is answered by `Order` with a whole page; the other four unfold in the panel below the
 * chips. A new name needs a chip and a branch in the panel.
 */
export type OptionName = 'style' | 'lang' | 'where' | 'length' | 'reader'

type OptionsProps = {
  order: OrderState
  /**
   * Undefined when all are closed; at most one can be open at a time.
   */
  open: OptionName | undefined
  /** Opens an option, or closes the one that is open. */
  onOpen: (name: OptionName) => void
}

/** All that goes without saying until somebody wants it otherwise. */
export function Options({ order, open, onOpen }: OptionsProps) {
  // `named` only decides whether the chip for the place is offered; the chosen place is looked up
  // in `places`.
  const { form, langs, named, places, voices } = order
  // One id serves all chips, because they share the panel. The panel's element stays in the page
  // even when it is empty, so `aria-controls` always points at something.
  const panel = useId()
  // Undefined as long as the list holds no style with the chosen key; the chip is then left out.
  // It is left out for a continued story too.
  const style = order.styles.styles.find(({ key }) => key === form.style)
  // Finds only the voices in the list. For the teller, or an id that isn't there, it is undefined,
  // and the chip shows the teller's icon and name.
  const reader = voices.find(({ id }) => id === form.voice)
  // The chip falls back with `||`, so a place with an empty name reads the same as no place at
  // all.
  const place = places.find(({ id }) => id === form.place)
  // What the four panel chips have in common, to be spread into each. The style chip does without
  // it, since it has no panel to be expanded.
  const chip = (name: OptionName) => ({
    isOpen: name === open,
    panel,
    // Opening and closing are the same call; the parent compares the name with the open one.
    onPress: () => onOpen(name),
  })

  return (
    <section class={styles.options}>
      <h3 class={controls.label}>{translate('st.order.more')}</h3>
      <div class={controls.chips}>
        {!order.isContinuing && style && <StyleChip style={style} onPress={() => onOpen('style')} />}
        {langs.length > 1 && (
          <OptionChip {...chip('lang')} icon={<GlobeIcon />}>
            {LANGUAGE_NAMES[form.lang]}
          </OptionChip>
        )}
        {named.length > 0 && (
          <OptionChip {...chip('where')} icon={<PlaceIcon />}>
            {place?.name || translate('st.order.anywhere')}
          </OptionChip>
        )}
        <OptionChip {...chip('length')} icon={<LengthIcon />}>
          {translate('st.min', { n: form.minutes })}
        </OptionChip>
        <OptionChip {...chip('reader')} icon={reader ? <MicIcon /> : <TellerIcon />}>
          {reader?.name ?? translate('st.voice.teller')}
        </OptionChip>
      </div>
      <div id={panel} class={styles.panel}>
        {open === 'lang' && <Languages order={order} />}
        {open === 'where' && <Places order={order} />}
        {open === 'length' && (
          <Segmented
            label={translate('st.order.length')}
            value={form.minutes}
            items={STORY_LENGTHS.map((minutes) => [minutes, translate('st.min', { n: minutes })])}
            onChange={(minutes) => order.change({ minutes })}
          />
        )}
        {open === 'reader' && <Readers order={order} />}
      </div>
    </section>
  )
}

/**
 * Its press makes `Order` replace the whole form with the style page, so this button is gone from
 * the document meanwhile. That is why its props come from `useFocusOnReturn`, under the name
 * `style`, and not from a bare `onClick`.
 */
const StyleChip = ({ style, onPress }: { style: StoryStyle; onPress: () => void }) => (
  <button type="button" class={classes(controls.chip, styles.style)} {...useFocusOnReturn('style', onPress)}>
    <StyleImage entry={style} />
    {styleName(style)}
  </button>
)

type OptionChipProps = {
  isOpen: boolean
  /** The id of what it opens. */
  panel: string
  icon: ComponentChildren
  onPress: () => void
  children: string
}

const OptionChip = ({ isOpen, panel, icon, onPress, children }: OptionChipProps) => (
  <button type="button" class={controls.chip} aria-expanded={isOpen} aria-controls={panel} onClick={onPress}>
    {icon}
    <span class={styles.value}>{children}</span>
  </button>
)

/**
 * Each button has its own `lang` and `dir`, so that a name is read aloud and laid out by the rules
 * of its language and not those of the page. A choice leaves the panel open, as does one among the
 * places or readers.
 */
const Languages = ({ order: { change, form, langs } }: { order: OrderState }) => (
  <div class={controls.chips}>
    {langs.map((lang) => (
      <button
        key={lang}
        type="button"
        class={controls.chip}
        lang={lang}
        dir={dirOf(lang)}
        aria-pressed={lang === form.lang}
        onClick={() => change({ lang })}
      >
        {LANGUAGE_NAMES[lang]}
      </button>
    ))}
  </div>
)

/**
 * A place is chosen through `choosePlace` and not through `change`, unlike the other options.
 * Places without a name are listed too, under a general label, and the last button opens a card
 * for a place instead of choosing one.
 */
const Places = ({ order: { choosePlace, form, openCard, places } }: { order: OrderState }) => (
  <div class={controls.chips}>
    {places.map(({ id, name }) => (
      <button
        key={id}
        type="button"
        class={controls.chip}
        aria-pressed={id === form.place}
        onClick={() => choosePlace(id)}
      >
        <span class={styles.value}>{name || translate('st.card.place')}</span>
      </button>
    ))}
    <button type="button" class={controls.chip} onClick={() => openCard('place')}>
      <PlusIcon />
      {translate(places.length > 0 ? 'st.card.place' : 'st.order.addPlace')}
    </button>
  </div>
)

/**
 * The teller isn't among `voices`: it has the fixed id `TELLER` and its own card, which comes
 * first and is there even if the list is empty. In that case a hint about own voices follows.
 */
const Readers = ({ order: { change, form, voices } }: { order: OrderState }) => (
  <>
    <VoiceRow>
      <VoiceCard
        icon={<TellerIcon lit={form.voice === TELLER} />}
        isChosen={form.voice === TELLER}
        onClick={() => change({ voice: TELLER })}
      >
        {translate('st.voice.teller')}
      </VoiceCard>
      {voices.map(({ id, name }) => (
        <VoiceCard
          key={id}
          icon={<MicIcon lit={form.voice === id} />}
          isChosen={form.voice === id}
          onClick={() => change({ voice: id })}
        >
          {name}
        </VoiceCard>
      ))}
    </VoiceRow>
    {voices.length === 0 && (
      <p class={classes(controls.note, styles.hint)}>{translate('st.order.ownVoiceHint')}</p>
    )}
  </>
)
