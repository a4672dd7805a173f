/*
 * Shows a shared story world with its versions, heroes, places and toys, and leads from there into
 * composing, playing or adopting a character. `useWorld` supplies the world, first from the cache
 * and then from the service, and hands back `change` for edits made here. Tapping a card stores
 * only the character's id; the sheet looks the character up in the current world. Adopting makes a
 * copy at the service, writes it into the shown world and then tells the owner that the cast has
 * changed. The wish to wait for news is kept apart in `WaitToggle`.
 */
import { useEffect, useState } from 'preact/hooks'
import type { StoryWorld } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { funnelDaily } from '../../../core/reports/funnel'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { Face } from '../../../kit/Face'
import { WandIcon } from '../../../kit/icons'
import { Spinner } from '../../../kit/Spinner'
import { Cover } from '../art/Cover'
import { useWish } from '../browse/wish'
import { adoptWorldHero, setWorldWait } from '../content/cast'
import { takeMember } from '../content/castChanges'
import { storyErrorText } from '../content/errorText'
import { cachedWorld, fetchWorld, withOwnCopy } from '../content/worlds'
import { markWorldSeen } from '../content/worldsSeen'
import { artUrl } from '../media/addresses'
import { type Character, WorldCharacterCard } from './Character'
import { WorldCharacterSheet } from './CharacterSheet'
import type { TaleWorldProps } from './props'
import styles from './TaleWorld.module.css'
import { Versions } from './Versions'
import { WorldFrame } from './WorldFrame'

/** A world that several stories share: what happens there, who lives there, and the way into it for one's own child. */
export default function TaleWorld(props: TaleWorldProps) {
  const { kid, onClose, onPlay, onCompose, onChanged } = props
  // An error is shown only while there is no world at all; a cached world stays on screen when
  // loading fails.
  const { world, error, change } = useWorld(props)
  const [openId, setOpenId] = useState<string>()
  const closeCharacter = useNestedBack(openId !== undefined, () => setOpenId(undefined))
  // Looked up on each render instead of being stored, so an open sheet sees the character's new
  // `mine` as soon as `change` has run. If a fresh world no longer has this id, the sheet
  // disappears.
  const opened = world?.cast.find(({ id }) => id === openId)

  if (!world) {
    return (
      <WorldFrame title={translate('st.realm.kicker')} onClose={onClose}>
        <div class={styles.waiting}>
          {error ? (
            <p role="alert">{error}</p>
          ) : (
            <span role="status" aria-label={translate('st.realm.kicker')}>
              <Spinner />
            </span>
          )}
        </div>
      </WorldFrame>
    )
  }

  // Answers the id of the family's copy and makes one only when needed. Failures are not caught
  // here: they reject to the sheet, which shows them.
  const adopt = async ({ id, mine, kind, name, traits }: Character): Promise<string> => {
    // Already adopted, so a second tap, such as adding first and composing afterwards, ends here
    // without a request or another copy.
    if (mine) return mine
    // Must come before the adoption: if no account can be had, this rejects and nothing below has
    // been changed.
    await ensureDeviceAccount()
    const copy = await adoptWorldHero(world.id, id, props.contentLang)
    // From here on the copy exists at the service. Marking it in the shown world turns the card's
    // plus into a check mark without loading the world again.
    change((shown) => withOwnCopy(shown, id, copy.id))
    // Its picture comes with the lists.
    takeMember({ id: copy.id, kind, name, traits, world: world.id })
    // Comes after the local changes and is not waited for, so composing can go on with the new id
    // while the lists load.
    onChanged()
    return copy.id
  }

  // Both ways into composing pass this same place. The button in the middle picks the child alone,
  // if there is one; the sheet adds the id of the adopted copy after the child's.
  const place = { id: world.id, title: world.title }
  const heroes = world.cast.filter(({ kind }) => kind === 'hero')
  const places = world.cast.filter(({ kind }) => kind === 'place')
  // A world may come without this list; an empty one simply leaves the shelf out.
  const toys = world.play ?? []
  // Serves heroes and places alike. Only the id is kept on a tap, which is what opens the sheet.
  const cardOf = (character: Character) => (
    <WorldCharacterCard key={character.id} character={character} onTap={() => setOpenId(character.id)} />
  )

  return (
    <WorldFrame title={world.title} cover={world.cover} onClose={onClose}>
      <header class={styles.head}>
        {world.cover && (
          <span class={classes(controls.cut, styles.square)}>
            <Cover id={world.id} art={world.cover} still eager />
          </span>
        )}
        <div>
          <p class={controls.label}>{translate('st.realm.kicker')}</p>
          <h1 lang={props.contentLang} dir="auto">
            {world.title}
          </h1>
          {world.about && (
            <p class={styles.about} lang={props.contentLang} dir="auto">
              {world.about}
            </p>
          )}
          {world.versions.length > 0 && <Versions world={world} onPlay={onPlay} />}
        </div>
      </header>

      {heroes.length > 0 && (
        <section class={styles.shelf}>
          <h2 class={controls.label}>{translate('st.realm.heroes')}</h2>
          <div class={styles.folk}>{heroes.map(cardOf)}</div>
        </section>
      )}

      <section class={classes(controls.patch, controls.peach, styles.mix)}>
        <div>
          <h2>
            {kid?.name
              ? translate('st.realm.mix', { name: kid.name, title: world.title })
              : translate('st.realm.mixSolo', { title: world.title })}
          </h2>
          <p>
            {kid?.name
              ? translate('st.realm.mixText', { name: kid.name })
              : translate('st.realm.mixSoloText')}
          </p>
        </div>
        <div class={styles.faces}>
          {kid && <Face c={{ ...kid, sample: false }} size="lg" />}
          {heroes
            .filter(({ portrait }) => portrait)
            .slice(0, 2)
            .map(({ id, name, portrait }) => (
              <Face key={id} c={{ id, name }} size="lg" src={portrait && artUrl(portrait)} />
            ))}
        </div>
        <button type="button" class={controls.calm} onClick={() => onCompose(place, kid ? [kid.id] : [])}>
          <WandIcon />
          {translate('st.realm.compose')}
        </button>
      </section>

      <div class={styles.shelves}>
        {places.length > 0 && (
          <section class={styles.shelf}>
            <h2 class={controls.label}>{translate('st.realm.places')}</h2>
            {places.map(cardOf)}
          </section>
        )}
        {toys.length > 0 && (
          <section class={styles.shelf}>
            <h2 class={controls.label}>{translate('st.realm.toys')}</h2>
            {toys.map(({ id, title, art }) => (
              <button key={id} type="button" class={styles.toy} onClick={() => onPlay(id, title)}>
                <span class={controls.cut}>
                  <Cover id={id} art={art} />
                </span>
                <span class={controls.storyTitle} dir="auto">
                  {title}
                </span>
              </button>
            ))}
          </section>
        )}
      </div>

      <WaitToggle world={world} contentLang={props.contentLang} />

      {opened && (
        <WorldCharacterSheet
          character={opened}
          kid={kid}
          onClose={closeCharacter}
          onAdopt={adopt}
          onCompose={(copyId) => onCompose(place, [...(kid ? [kid.id] : []), copyId])}
        />
      )}
    </WorldFrame>
  )
}

type WaitToggleProps = { world: StoryWorld; contentLang: string }

/**
 * Lets the family ask for news of this world. The button shows the state from `useWish`, and the
 * callback passes the new state on to the service.
 */
function WaitToggle({ world, contentLang }: WaitToggleProps) {
  // `waiting` may be missing, and the strict comparison turns that into a plain false.
  const [isWaiting, toggle] = useWish(world.waiting === true, async (isOn) => {
    await ensureDeviceAccount()
    await setWorldWait(world.id, isOn, contentLang)
    // Asked only when the wish is switched on and the service has accepted it. It is not awaited,
    // so a parent who leaves the permission question open does not hold up the wish, and the
    // module is loaded only when it is needed.
    if (isOn) void quietly(async () => (await import('../../../core/session/push')).requestPushPermission())
  })
  return (
    <div class={styles.wait}>
      <button type="button" class={controls.calm} aria-pressed={isWaiting} onClick={toggle}>
        {translate(isWaiting ? 'st.realm.waiting' : 'st.realm.wait')}
      </button>
      <p class={controls.note}>{translate('st.realm.waitNote')}</p>
    </div>
  )
}

/**
 * The id tells which world the rest belongs to, so that a state left over from another world can
 * be recognised.
 */
type State = { id: string; world?: StoryWorld; error?: string }

/** The world as it was last seen, until the service has answered. */
function useWorld({ id, years, who, contentLang, refreshKey }: TaleWorldProps) {
  // A cache without this world leaves `world` undefined, which shows the spinner.
  const first = (): State => ({ id, world: cachedWorld(id, contentLang) ?? undefined })
  const [state, setState] = useState(first)
  // After a change of id the state still holds the old world until the new answer arrives. With
  // state for "a" and an id of "b", this render already takes "b" from the cache instead of
  // showing "a" under the wrong id.
  const shown = state.id === id ? state : first()
  // Reported when the screen mounts; a new id or refreshKey does not report it again.
  useEffect(() => funnelDaily('st-world-open'), [])

  useEffect(() => {
    // Belongs to this one run of the effect. When an input changes or the screen closes, the
    // cleanup sets it, and a slow answer to the earlier question can no longer replace a newer
    // one.
    let isOutdated = false
    fetchWorld(id, years, who, contentLang).then(
      ({ isKept, ...world }) => {
        if (isOutdated) return
        // Replaces the whole state, so an error from an earlier load goes too.
        setState({ id, world })
        // News that came since then are still news.
        if (!isKept) markWorldSeen(id)
      },
      (failure) => {
        if (!isOutdated) setState((now) => ({ ...now, error: storyErrorText(failure) }))
      },
    )
    return () => {
      isOutdated = true
    }
  }, [id, years, who, contentLang, refreshKey])

  return {
    ...shown,
    // Works on the newest state and not on the world of the render that called it: if a fetch has
    // replaced the world while an adoption was running, the copy is entered into the new one.
    // Without a world it does nothing.
    change: (change: (world: StoryWorld) => StoryWorld) =>
      setState((now) => ({ ...now, world: now.world && change(now.world) })),
  }
}
