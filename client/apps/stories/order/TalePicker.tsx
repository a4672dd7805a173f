/*
 * Lists library tales in groups and, once one is tapped, shows that tale's heroes in place of the
 * list. The heroes of the listed tales are asked for in one call, so opening a tale needs no
 * further request. Tapping a hero requests the family's copy, which goes to `onAdd`; a failure is
 * shown under the heroes, who can then be tapped again.
 */
import { useEffect, useState } from 'preact/hooks'
import type { CastMember, LibraryStory, TaleHero } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { useEscape } from '../../../kit/escape'
import { hideBrokenImage, initialOf, ROLE_COLORS, ROLE_ICONS } from '../../../kit/Face'
import { Failure } from '../../../kit/Failure'
import { useFocusKept } from '../../../kit/focus'
import { Spinner } from '../../../kit/Spinner'
import { Cover } from '../art/Cover'
import { fetchTaleHeroes, takeTaleHero } from '../content/cast'
import { storyErrorText } from '../content/errorText'
import { artUrl } from '../media/addresses'
import { BackHeader } from './BackHeader'
import type { TaleGroups } from './props'
import styles from './TalePicker.module.css'

type HeroesByTale = Record<string, TaleHero[] | undefined>

/** The service answers for no more tales at once. */
const MOST_TALES = 40
const ICON_PX = 32

type TalePickerProps = {
  tales: TaleGroups
  onBack: () => void
  /** Gets the family's own copy of the hero. */
  onAdd: (hero: CastMember) => void
}

/** Brings a hero of a known tale into the family's cast. */
export function TalePicker({ tales, onBack, onAdd }: TalePickerProps) {
  // The order of the groups decides who is cut: with 10 loved, 15 recent and 50 other tales, only
  // the first 15 of the others remain.
  const shown = [...tales.loved, ...tales.recent, ...tales.rest].slice(0, MOST_TALES)
  const heroes = useHeroesOf(shown.map(({ id }) => id))
  const [taleId, setTaleId] = useState<string>()
  const leaveTale = useNestedBack(taleId !== undefined, () => setTaleId(undefined))
  useEscape(leaveTale, taleId !== undefined)

  // Looked up anew in each render, so a tale that drops out of the lists brings the list of tales
  // back.
  const tale = shown.find(({ id }) => id === taleId)
  if (tale)
    return <TaleHeroes tale={tale} heroes={heroes?.[tale.id] ?? []} onBack={leaveTale} onAdd={onAdd} />

  // Compares by object identity, which works because `shown` holds the very objects of the groups.
  // It drops tales beyond the limit and those without heroes; before the answer, that is all of
  // them.
  const withHeroes = (group: LibraryStory[]) =>
    group.filter((each) => shown.includes(each) && heroes?.[each.id]?.length)
  const groups = [
    { title: 'st.fav.shelf', tales: withHeroes(tales.loved) },
    { title: 'st.tale.recent', tales: withHeroes(tales.recent) },
    { title: 'st.tale.all', tales: withHeroes(tales.rest) },
  ] as const
  // Also true while the answer is awaited, so the note about emptiness checks `heroes` as well.
  const isEmpty = groups.every((group) => group.tales.length === 0)
  return (
    <>
      <BackHeader title={translate('st.tale.title')} onBack={onBack} />
      {!heroes && (
        <div class={styles.wait}>
          <Spinner />
        </div>
      )}
      {heroes && isEmpty && <p class={controls.note}>{translate('st.tale.empty')}</p>}
      {groups.map(
        (group) =>
          group.tales.length > 0 && (
            <section key={group.title} class={styles.group}>
              <h4 class={controls.label}>{translate(group.title)}</h4>
              <div class={styles.tales}>
                {group.tales.map(({ id, cover, art, title }) => (
                  <button key={id} type="button" class={styles.tale} onClick={() => setTaleId(id)}>
                    <span class={classes(controls.cut, styles.cover)}>
                      <Cover id={cover ?? id} art={art} still size={ICON_PX} />
                    </span>
                    <span class={controls.storyTitle} dir="auto">
                      {title}
                    </span>
                  </button>
                ))}
              </div>
            </section>
          ),
      )}
    </>
  )
}

/** None until the service has answered. */
function useHeroesOf(ids: string[]): HeroesByTale | undefined {
  const [heroes, setHeroes] = useState<HeroesByTale>()
  // The ids arrive as a new array in each render. As a dependency, that array would start the
  // effect again after every answer; the joined text changes only with the ids.
  const key = ids.join()
  useEffect(() => {
    // Each run has its own flag, so a late answer for earlier ids can't replace the heroes of the
    // present ones.
    let isGone = false
    const settle = (answer: HeroesByTale) => {
      if (!isGone) setHeroes(answer)
    }
    // No ids need no request. A failed request counts as an empty answer, so the spinner ends with
    // the note instead of an error.
    if (ids.length === 0) settle({})
    else fetchTaleHeroes(ids).then(settle, () => settle({}))
    return () => {
      isGone = true
    }
  }, [key])
  return heroes
}

type TaleHeroesProps = Omit<TalePickerProps, 'tales'> & { tale: LibraryStory; heroes: TaleHero[] }

function TaleHeroes({ tale, heroes, onBack, onAdd }: TaleHeroesProps) {
  const [busyId, setBusyId] = useState<string>()
  const [error, setError] = useState('')
  useFocusKept(busyId !== undefined)

  // One busy id disables all the heroes, so no second copy is requested meanwhile. After success
  // it stays set, and the buttons stay disabled until the parent moves on; only a failure frees
  // them.
  async function take(heroId: string) {
    setBusyId(heroId)
    setError('')
    try {
      onAdd(await takeTaleHero(tale.id, heroId))
    } catch (failure) {
      setError(storyErrorText(failure))
      setBusyId(undefined)
    }
  }

  return (
    <>
      <BackHeader title={tale.title} onBack={onBack} />
      <p class={controls.note}>{translate('st.tale.who')}</p>
      <div class={styles.heroes}>
        {heroes.map((hero) => (
          <button
            key={hero.id}
            type="button"
            class={styles.hero}
            disabled={busyId !== undefined}
            aria-busy={hero.id === busyId}
            onClick={() => take(hero.id)}
          >
            <span class={styles.face}>
              <TaleHeroFace hero={hero} />
              {hero.id === busyId && (
                <span class={styles.busy}>
                  <Spinner />
                </span>
              )}
            </span>
            <span class={styles.name}>{hero.name}</span>
          </button>
        ))}
      </div>
      <Failure text={error} />
    </>
  )
}

function TaleHeroFace({ hero: { name, portrait, role = '' } }: { hero: TaleHero }) {
  // The icon or initial is rendered under a portrait too, so the face isn't blank when the picture
  // doesn't load.
  const Icon = ROLE_ICONS[role]
  return (
    <span class={classes(styles.portrait, ROLE_COLORS[role] ?? controls.softPeach)} aria-hidden="true">
      {Icon ? <Icon size={ICON_PX} /> : initialOf(name)}
      {portrait && <img src={artUrl(portrait)} alt="" draggable={false} onError={hideBrokenImage} />}
    </span>
  )
}
