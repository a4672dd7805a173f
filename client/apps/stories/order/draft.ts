/** What the order form begins with: the last order, the form left on the way to a hero card, or a refused order. */

import type { Language } from '../../../../shared/i18n/languages'
import type { CastMember, OwnStory, StyleList } from '../../../../shared/stories/records'
import { isRecord, stringsOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { firstKid, kidsOf } from '../content/kids'
import { type KidRole, STORY_LENGTHS } from '../content/vocabulary'
import type { KeptForm, OrderForm } from './form'
import { forgetOrder, takeBack } from './note'
import type { OrderProps, Tries } from './props'

export const MOST_HEROES = 6
/** How the form names the reader who needs no recording. */
export const TELLER = 'narrator'
const FIRST_STYLE = 'watercolor'
const USUAL_MINUTES = 5

type LastOrder = Pick<OrderForm, 'heroes' | 'place' | 'minutes' | 'voice' | 'style'>

const stored = savedStore<Partial<LastOrder>>('stories.last', soundFields, {})

function soundFields(last: unknown): Partial<LastOrder> {
  if (!isRecord(last)) return {}
  const { heroes, place, minutes, voice, style } = last
  const length = STORY_LENGTHS.find((offered) => offered === minutes)
  return {
    heroes: stringsOf(heroes),
    ...(typeof place === 'string' && { place }),
    ...(length && { minutes: length }),
    ...(typeof voice === 'string' && { voice }),
    ...(typeof style === 'string' && style.trim() && { style: style.trim() }),
  }
}

/** The last order sent from this device. */
const lastOrder = (defaultStyle: string = FIRST_STYLE): LastOrder => ({
  heroes: [],
  place: null,
  minutes: USUAL_MINUTES,
  voice: TELLER,
  style: defaultStyle,
  ...stored.get(),
})

const lastStyle = (): string | null => stored.get().style ?? null

export const rememberOrder = ({ heroes, place, minutes, voice, style }: LastOrder) =>
  stored.set({ heroes, place, minutes, voice, style })

/** Left for a hero card: whichever form opens next goes on with it. */
let draft: KeptForm | undefined

export const saveOrderDraft = (left: KeptForm) => {
  draft = left
}

/** At a sign-out: the next family begins with an empty form. */
export function forgetForms() {
  draft = undefined
  forgetOrder()
}

function takeKept(isPlain: boolean): KeptForm | undefined {
  const kept = draft ?? (isPlain ? takeBack() : undefined)
  draft = undefined
  return kept
}

type Choice = { heroes: readonly string[]; place: string | null; known?: readonly string[] }

/** Who of a remembered choice is still there, together with those who came since. */
export function pickOf(people: readonly CastMember[], { heroes, place, known }: Choice) {
  const isOfKind = (kind: CastMember['kind'], id: string | null) =>
    people.some((member) => member.kind === kind && member.id === id)
  const newcomers = known ? people.filter(({ id }) => !known.includes(id)) : []
  const newOf = (kind: CastMember['kind']) =>
    newcomers.filter((member) => member.kind === kind).map(({ id }) => id)

  const kept = heroes.filter((id) => isOfKind('hero', id))
  const child = !known && kept.length === 0 ? firstKid(people) : null
  return {
    heroes: child ? [child.id] : [...kept, ...newOf('hero')].slice(-MOST_HEROES),
    place: newOf('place')[0] ?? (isOfKind('place', place) ? place : null),
  }
}

/** What the shell says about the order that is to be filled in. */
export type Occasion = Pick<OrderProps, 'prev' | 'prevTale' | 'world' | 'pick' | 'selectedKid'> & {
  people: readonly CastMember[]
  own?: readonly OwnStory[]
}

type Start = {
  form: OrderForm
  tries: Tries
  error: string
  /** The style was chosen before: another list of styles changes it only when it lacks it. */
  isStyleKnown: boolean
  /** Asks for the name of the child; that doesn't change while the form is open. */
  asksKid: boolean
}

export function openForm(occasion: Occasion, styles: StyleList, langs: readonly Language[]): Start {
  const { people, prev, world } = occasion
  const kept = takeKept(!prev && !world)
  const last = lastOrder(styles.defaultStyle)
  const { voice, style, lang = langs[0] ?? 'en' } = kept?.form ?? { ...last, lang: undefined }
  const form: OrderForm = {
    wish: '',
    theme: '',
    serial: prev ?? null,
    world: world ?? null,
    kidName: '',
    kidRole: unnamedHero(occasion)?.role === 'boy' ? 'boy' : 'girl',
    taleOff: [],
    ...(kept?.form ?? last),
    ...(kept ? keptPick(people, kept) : firstPick(occasion, last)),
    voice: familyVoices(people).some(({ id }) => id === voice) ? voice : TELLER,
    style: offeredStyle(styles, style),
    lang: langs.includes(lang) ? lang : (langs[0] ?? lang),
  }
  return {
    form,
    tries: kept?.tries ?? {},
    error: kept?.error ?? '',
    isStyleKnown: kept !== undefined || lastStyle() !== null,
    asksKid: form.kidName.trim() !== '' || asksForKid(occasion),
  }
}

/** Who was made since the form was left for that joins in; a refused form stays as it was. */
const keptPick = (people: readonly CastMember[], { form, known }: KeptForm) =>
  pickOf(people, { ...form, known: known ?? people.map(({ id }) => id) })

/** Who is chosen when nobody has filled in anything yet. */
function firstPick(occasion: Occasion, last: LastOrder) {
  const { people, own, prev, prevTale, world, pick, selectedKid } = occasion
  if (prevTale && prev === prevTale.id) return { heroes: [], place: null }
  if (pick) {
    const places = people.filter(({ kind }) => kind === 'place').map(({ id }) => id)
    // Who has just come from the world may not be in the cast yet.
    const heroes = pick.filter((id) => !places.includes(id)).slice(-MOST_HEROES)
    return { heroes, place: pick.find((id) => places.includes(id)) ?? null }
  }
  const before = own?.find(({ id }) => id === prev)?.cast ?? []
  const stars = people.filter(({ id, kind }) => kind === 'hero' && before.some((hero) => hero.id === id))
  // The next part is about whom the story was about, whatever was ordered since.
  if (stars.length > 0) return pickOf(people, { ...last, heroes: stars.map(({ id }) => id) })
  if (!selectedKid || world || prev) return pickOf(people, last)
  const kids = kidsOf(people).map(({ id }) => id)
  const others = last.heroes.filter((id) => !kids.includes(id))
  return pickOf(people, { ...last, heroes: [selectedKid.id, ...others].slice(0, MOST_HEROES) })
}

export const offeredStyle = ({ styles, defaultStyle }: StyleList, wanted: string): string =>
  [wanted, defaultStyle].find((key) => styles.some((style) => style.key === key)) ??
  styles[0]?.key ??
  FIRST_STYLE

export const namedHeroes = (people: readonly CastMember[]) =>
  people.filter(({ kind, name }) => kind === 'hero' && name !== '')

export const familyVoices = (people: readonly CastMember[]) =>
  namedHeroes(people).filter(({ sample }) => sample)

/** The child in the switch, when a plain order is to give it its name. */
const namelessKid = ({ selectedKid, prev, world }: Occasion) =>
  selectedKid && selectedKid.name === '' && !prev && !world ? selectedKid : undefined

const asksForKid = (occasion: Occasion) =>
  namedHeroes(occasion.people).length === 0 || namelessKid(occasion) !== undefined

/** Whom a typed name is for: a child of the role that was chosen with it, before anybody else. */
export function unnamedHero(occasion: Occasion, role?: KidRole): CastMember | undefined {
  const unnamed = occasion.people.filter(({ kind, name }) => kind === 'hero' && name === '')
  return namelessKid(occasion) ?? unnamed.find((hero) => hero.role === role) ?? unnamed[0]
}
