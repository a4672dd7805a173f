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
  keepRefused,
  MOST_HEROES,
  namedHeroes,
  type OrderForm,
  offeredStyle,
  openForm,
  saveOrderDraft,
  unnamedHero,
} from './draft'
import type { OrderProps } from './props'
import { builtInStyleList } from './styleList'
import { placeOrder } from './submit'

const NOBODY: CastMember[] = []

export type OrderState = NonNullable<ReturnType<typeof useOrder>>

/** None until the family's cast is known: who is in it decides what the form asks. */
export function useOrder(props: OrderProps) {
  const { own, prevTale } = props
  const langs = useStoryLangs()
  const [styles, setStyles] = useState(() => cachedStyles() ?? builtInStyleList())
  const open = () => props.people && openForm({ ...props, people: props.people }, styles, langs)
  const [state, setState] = useState(open)
  const [progress, setProgress] = useState<{ story?: OwnStory }>()
  const [category, setCategory] = useState<string>()
  const hasChosenStyle = useRef(false)
  const isOpen = useRef(true)

  const change = (changes: Partial<OrderForm>) =>
    setState((last) => last && { ...last, form: { ...last.form, ...changes } })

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
        const isFree = !last.isStyleKnown && !hasChosenStyle.current
        const style = offeredStyle(fresh, isFree ? fresh.defaultStyle : last.form.style)
        return { ...last, form: { ...last.form, style } }
      })
    })
    return () => {
      isOpen.current = false
    }
  }, [])
  const tale = prevTale && state?.form.serial === prevTale.id ? prevTale : undefined
  const taleHeroes = useTaleHeroes(tale?.id)

  if (!state) return undefined
  const { form, tries, asksKid } = state
  const people = props.people ?? NOBODY
  const places = people.filter(({ kind }) => kind === 'place')
  const isPlace = (id: string) => places.some((place) => place.id === id)
  const serial = own.find(({ id }) => id === form.serial)
  const isContinuing = serial !== undefined || tale !== undefined

  const kidName = asksKid ? form.kidName.trim() : ''
  const unnamed = unnamedHero({ ...props, people }, form.kidRole)
  const namedHere = tries.kid ?? unnamed
  // The child whose name is being typed is one of the six.
  const heroes = form.heroes
    .filter((id) => !isPlace(id) && !(kidName && id === namedHere?.id))
    .slice(kidName ? 1 - MOST_HEROES : 0)
  const place = form.place ?? form.heroes.find(isPlace) ?? null
  const guests = taleHeroes.filter(({ id }) => !form.taleOff.includes(id))
  /** Nobody can choose whom the form doesn't name, nor who comes with the continued tale already. */
  const isHidden = ({ id, name, tale }: CastMember) =>
    name === '' ||
    (Boolean(tale) && taleHeroes.some((hero) => hero.name === name)) ||
    (kidName !== '' && id === tries.kid?.id)
  const shown = { ...form, heroes, place }

  async function send() {
    setState((last) => last && { ...last, error: '' })
    setProgress({})
    try {
      const story = await placeOrder(
        {
          form: shown,
          heroes: heroes.filter((id) => !people.some((member) => member.id === id && isHidden(member))),
          age: props.age,
          own,
          people,
          kid: kidName ? { name: kidName, role: form.kidRole, unnamed } : undefined,
          guests: { taleId: tale?.id ?? '', heroes: guests },
          isContinuing,
          onPeople: props.onPeople,
          isWatched: () => isOpen.current,
        },
        tries,
      )
      if (story) props.onMade()
      if (!isOpen.current) return
      if (story) setProgress({ story })
      else props.onClose()
    } catch (failure) {
      const error = storyErrorText(failure)
      if (!isOpen.current) {
        keepRefused({ form: { ...shown, serial: serial?.id ?? null }, tries, error })
        return
      }
      setState((last) => last && { ...last, error })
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
    named: namedHeroes(people).filter((hero) => !isHidden(hero)),
    voices: familyVoices(people),
    taleHeroes,
    isContinuing,
    /** What is continued, and which part this will be. */
    sequel: serial ? { title: serial.title, n: serialNumber(serial, own) + 1 } : tale,

    toggleHero: (id: string) =>
      change({
        heroes: heroes.includes(id)
          ? form.heroes.filter((other) => other !== id)
          : [...form.heroes.filter((other) => other !== id), id].slice(-MOST_HEROES),
      }),
    /** Chosen once more, a place is given up. */
    choosePlace: (id: string) =>
      change({ place: id === place ? null : id, heroes: form.heroes.filter((hero) => !isPlace(hero)) }),
    chooseStyle(style: string) {
      hasChosenStyle.current = true
      change({ style })
    },
    addHero(hero: CastMember) {
      change({ heroes: [...form.heroes.filter((id) => id !== hero.id), hero.id].slice(-MOST_HEROES) })
      props.onPeople()
    },
    openCard(kind: CastMember['kind']) {
      saveOrderDraft({ form: shown, tries, known: people.map(({ id }) => id) })
      props.onCard({ kind })
    },
  }
}

/** The heroes of a tale; none until they are known. */
function useTaleHeroes(taleId: string | undefined): TaleHero[] {
  const [loaded, setLoaded] = useState<{ taleId: string; heroes: TaleHero[] }>()
  useEffect(() => {
    if (!taleId) return
    let isGone = false
    void quietly(async () => {
      const heroes = (await fetchTaleHeroes([taleId]))[taleId] ?? []
      if (!isGone) setLoaded({ taleId, heroes })
    })
    return () => {
      isGone = true
    }
  }, [taleId])
  return loaded && loaded.taleId === taleId ? loaded.heroes : []
}
