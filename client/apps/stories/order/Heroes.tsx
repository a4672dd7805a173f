import type { ComponentChildren } from 'preact'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face, type FaceMember } from '../../../kit/Face'
import { FitText } from '../../../kit/FitText'
import { useFocusOnReturn } from '../../../kit/focus'
import { CheckIcon, StoriesIcon } from '../../../kit/icons'
import { PlusIcon } from '../../../kit/moreIcons'
import { Segmented } from '../../../kit/Segmented'
import { toggled } from '../../../kit/toggled'
import { artUrl } from '../media/addresses'
import styles from './Heroes.module.css'
import type { OrderState } from './useOrder'

const NAME_MIN_PX = 9
const LONGEST_NAME = 40

/** Who is in the story. */
export function Heroes({ order, onTales }: { order: OrderState; onTales: () => void }) {
  const { asksKid, change, form, named, taleHeroes } = order
  return (
    <section class={styles.heroes}>
      <h3 class={controls.label}>{translate('st.order.who')}</h3>
      {asksKid && <KidField order={order} />}
      {(named.length > 0 || taleHeroes.length > 0) && (
        <div class={styles.row}>
          {taleHeroes.map((hero) => (
            <HeroChip
              key={hero.id}
              hero={hero}
              src={hero.portrait ? artUrl(hero.portrait) : null}
              isChosen={!form.taleOff.includes(hero.id)}
              onPress={() => change({ taleOff: toggled(form.taleOff, hero.id) })}
            />
          ))}
          {named.map((hero) => (
            <HeroChip
              key={hero.id}
              hero={hero}
              isChosen={form.heroes.includes(hero.id)}
              onPress={() => order.toggleHero(hero.id)}
            />
          ))}
          <MoreChip label={translate('st.order.addShort')} onPress={() => order.openCard('hero')}>
            <PlusIcon />
          </MoreChip>
          <MoreChip label={translate('st.order.fromTale')} onPress={onTales}>
            <StoriesIcon />
          </MoreChip>
        </div>
      )}
    </section>
  )
}

/** A family that has named nobody yet says who the story is for. */
const KidField = ({ order: { change, form } }: { order: OrderState }) => (
  <div class={styles.kid}>
    <input
      class={controls.field}
      maxLength={LONGEST_NAME}
      autoComplete="off"
      aria-label={translate('st.order.kid')}
      placeholder={translate('st.order.kid')}
      value={form.kidName}
      onInput={({ currentTarget }) => change({ kidName: currentTarget.value })}
    />
    <Segmented
      label={translate('st.card.who')}
      value={form.kidRole}
      items={[
        ['girl', translate('st.role.girl')],
        ['boy', translate('st.role.boy')],
      ]}
      onChange={(kidRole) => change({ kidRole })}
    />
    <p class={controls.note}>{translate('st.order.later')}</p>
  </div>
)

type HeroChipProps = {
  hero: FaceMember
  /** Another picture than the family's portrait; null for none. */
  src?: string | null
  isChosen: boolean
  onPress: () => void
}

const HeroChip = ({ hero, src, isChosen, onPress }: HeroChipProps) => (
  <button type="button" class={styles.hero} aria-pressed={isChosen} onClick={onPress}>
    <span class={styles.face}>
      <Face c={hero} size="lg" ring={isChosen} src={src} />
      {isChosen && (
        <span class={styles.tick}>
          <CheckIcon />
        </span>
      )}
    </span>
    <FitText min={NAME_MIN_PX} class={styles.name}>
      {hero.name}
    </FitText>
  </button>
)

type MoreChipProps = { label: string; onPress: () => void; children: ComponentChildren }

const MoreChip = ({ label, onPress, children }: MoreChipProps) => (
  <button type="button" class={classes(styles.hero, styles.more)} {...useFocusOnReturn(label, onPress)}>
    <span class={styles.face}>{children}</span>
    <FitText min={NAME_MIN_PX} class={styles.name}>
      {label}
    </FitText>
  </button>
)
