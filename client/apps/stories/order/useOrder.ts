/** The form of an order: what it holds, what follows from that, and its way to the service. */

import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import type { CastMember, OwnStory, TaleHero } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { orderEvent } from '../../../core/reports/usage'
import { fetchTaleHeroes } from '../content/cast'
import { cachedStyles } from '../content/copies'
import { storyErrorText } from '../content/errorText'
import { useStoryLangs } from '../content/langs'
import { fetchStyles } from '../content/reads'
import { serialNumber } from '../content/tales'
import {
  familyVoices,
  MOST_HEROES,
  namedHeroes,
  offeredStyle,
  openForm,
  saveOrderDraft,
  unnamedHero,
} from './draft'
import type { OrderForm } from './form'
import type { OrderProps } from './props'
import { builtInStyleList } from './styleList'
import { placeOrder } from './submit'

const NOBODY: CastMember[] = []

export type OrderState = NonNullable<ReturnType<typeof useOrder>>

/** None until the family's cast is known: who is in it decides what the form asks. */
export function useOrder(props: OrderProps) {
  const { own, prevTale } = props
  const langs = useStoryLangs()
  // The form can be drawn at once from the cached or built-in styles; the service's list replaces
  // them when it arrives.
  const [styles, setStyles] = useState(() => cachedStyles() ?? builtInStyleList())
  const open = () => props.people && openForm({ ...props, people: props.people }, styles, langs)
  const [state, setState] = useState(open)
  const [progress, setProgress] = useState<{ story?: OwnStory }>()
  const [category, setCategory] = useState<string>()
  // A ref, because the effect that waits for the styles was created in the first render and must
  // still see a choice made later.
  const hasChosenStyle = useRef(false)
  // Turns false when the sheet is gone. A running `send` reads it after each wait, and
  // `placeOrder` through `isWatched`.
  const isOpen = useRef(true)

  /** What went wrong says nothing about another form, and takes its room. */
  const change = (changes: Partial<OrderForm>) =>
    setState((last) => last && { ...last, form: { ...last.form, ...changes }, error: '' })

  // Fills the form before the browser paints once the cast arrives. Later changes of the cast
  // leave a form alone that is already open, so nothing typed is lost.
  useLayoutEffect(() => {
    if (!state && props.people) setState(open)
  }, [props.people])
  useEffect(() => {
    orderEvent('open')
    void quietly(async () => {
      const fresh = await fetchStyles()
      if (!fresh) return
      setStyles(fresh)
      setState((last) => {
        if (!last) return last
        // The service's default may replace the style only while the draft brought none and nobody
        // has picked one. Otherwise the form's own style is checked against the new list.
        const isFree = !last.isStyleKnown && !hasChosenStyle.current
        const style = offeredStyle(fresh, isFree ? fresh.defaultStyle : last.form.style)
        return { ...last, form: { ...last.form, style } }
      })
    })
    return () => {
      isOpen.current = false
    }
  }, [])
  // The tale counts only while the form still continues it. With another serial chosen, its heroes
  // are neither loaded nor ordered.
  const tale = prevTale && state?.form.serial === prevTale.id ? prevTale : undefined
  const { taleHeroes, awaitTaleHeroes } = useTaleHeroes(tale?.id)

  // The hooks stand above this return, so their order stays the same once the state is there.
  if (!state) return undefined
  const { form, tries, asksKid } = state
  const people = props.people ?? NOBODY
  const places = people.filter(({ kind }) => kind === 'place')
  const isPlace = (id: string) => places.some((place) => place.id === id)
  const serial = own.find(({ id }) => id === form.serial)
  const isContinuing = serial !== undefined || tale !== undefined

  // A name of blanks counts as none, and then no child is made.
  const kidName = asksKid ? form.kidName.trim() : ''
  const unnamed = unnamedHero({ ...props, people }, form.kidRole)
  // A child made by an earlier try goes before the hero without a name. It is taken out of the
  // heroes because `placeOrder` puts it in front itself. With six allowed, `slice(-5)` keeps the
  // last five while a name is typed; otherwise `slice(0)` keeps them all.
  const namedHere = tries.kid ?? unnamed
  // The child whose name is being typed is one of the six.
  const heroes = form.heroes
    .filter((id) => !isPlace(id) && !(kidName && id === namedHere?.id))
    .slice(kidName ? 1 - MOST_HEROES : 0)
  // The list of heroes may hold the id of a place as well; the first such id serves when no place
  // was chosen.
  const place = form.place ?? form.heroes.find(isPlace) ?? null
  /** Nobody can choose whom the form doesn't name, nor who comes with the continued tale already. */
  const isHidden = ({ id, name, tale }: CastMember, guests: readonly TaleHero[]) =>
    name === '' ||
    (Boolean(tale) && guests.some((guest) => guest.name === name)) ||
    (kidName !== '' && id === tries.kid?.id)
  const shown = { ...form, heroes, place }

  async function send() {
    setState((last) => last && { ...last, error: '' })
    // An empty object means on its way, one with a story means made, and undefined shows that
    // nothing is running.
    setProgress({})
    // Sent again, it is still the same order.
    hasChosenStyle.current = true
    try {
      // The heroes may not have been loaded when this was rendered, so who is hidden is worked out
      // again with the awaited list.
      const guests = await awaitTaleHeroes()
      const isLeftOut = (id: string) => people.some((member) => member.id === id && isHidden(member, guests))
      const story = await placeOrder(
        {
          form: shown,
          heroes: heroes.filter((id) => !isLeftOut(id)),
          age: props.age,
          people,
          kid: kidName ? { name: kidName, role: form.kidRole, unnamed } : undefined,
          guests: {
            taleId: tale?.id ?? '',
            heroes: guests.filter(({ id }) => !form.taleOff.includes(id)),
          },
          isContinuing,
          onPeople: props.onPeople,
          isWatched: () => isOpen.current,
        },
        tries,
      )
      // Told even behind a closed sheet, since the story exists; only the steps after the check
      // belong to the open form.
      if (story) props.onMade()
      if (!isOpen.current) return
      if (story) setProgress({ story })
      else props.onClose()
    } catch (failure) {
      if (!isOpen.current) return
      // The form stays filled and `tries` remains the same object, so the next attempt knows a
      // child that was already made.
      setState((last) => last && { ...last, error: storyErrorText(failure) })
      setProgress(undefined)
    }
  }

  return {
    form: shown,
    change,
    error: state.error,
    asksKid,
    kidName,
    /** Set while the order is on its way, or made. */
    progress,
    send,
    styles,
    /** Which of the styles are listed. */
    category,
    setCategory,
    langs,
    places,
    named: namedHeroes(people).filter((hero) => !isHidden(hero, taleHeroes)),
    voices: familyVoices(people),
    taleHeroes,
    isContinuing,
    /** What is continued, and which part this will be. */
    sequel: serial ? { title: serial.title, n: serialNumber(serial, own) + 1 } : tale,

    // Whether a hero is chosen is read from the filtered list, but the change is made to the
    // form's own. The newest choice goes to the end, so with six chosen a seventh pushes out the
    // oldest.
    toggleHero: (id: string) =>
      change({
        heroes: heroes.includes(id)
          ? form.heroes.filter((other) => other !== id)
          : [...form.heroes.filter((other) => other !== id), id].slice(-MOST_HEROES),
      }),
    /** Chosen once more, a place is given up. */
    choosePlace: (id: string) =>
      change({ place: id === place ? null : id, heroes: form.heroes.filter((hero) => !isPlace(hero)) }),
    // Marked before the change, so that a list of styles arriving later doesn't put its default in
    // place of this one.
    chooseStyle(style: string) {
      hasChosenStyle.current = true
      change({ style })
    },
    addHero(hero: CastMember) {
      // The old entry is removed first, so a hero who is already in the list moves to the end and
      // isn't doubled.
      change({ heroes: [...form.heroes.filter((id) => id !== hero.id), hero.id].slice(-MOST_HEROES) })
      props.onPeople()
    },
    openCard(kind: CastMember['kind']) {
      // Saved with the ids known so far, before the card takes over.
      saveOrderDraft({ form: shown, tries, known: people.map(({ id }) => id) })
      props.onCard({ kind })
    },
  }
}

/** The heroes of a tale; none until they are known. An order waits for them. */
function useTaleHeroes(taleId: string | undefined) {
  // Kept with its tale's id: right after a change of tale, the heroes of the former one are still
  // here and must not be shown.
  const [loaded, setLoaded] = useState<{ taleId: string; heroes: TaleHero[] }>()
  const loading = useRef<Promise<TaleHero[]>>(undefined)
  useEffect(() => {
    if (!taleId) return
    let isGone = false
    const load = async () => {
      // An answer that doesn't come counts as no heroes, so the order can go on without them.
      const heroes = (await quietly(() => fetchTaleHeroes([taleId])))?.[taleId] ?? []
      if (!isGone) setLoaded({ taleId, heroes })
      return heroes
    }
    loading.current = load()
    return () => {
      isGone = true
      // An order sent after the change must not wait for the heroes of the former tale.
      loading.current = undefined
    }
  }, [taleId])
  return {
    taleHeroes: loaded && loaded.taleId === taleId ? loaded.heroes : [],
    awaitTaleHeroes: async () => (await loading.current) ?? [],
  }
}
