/** All sounds to fall asleep to: to listen to, to keep at hand, and to add to. */

import { useEffect, useState } from 'preact/hooks'
import { clockText } from '../../../core/platform/duration'
import { quietly } from '../../../core/platform/jobs'
import { hasTextKey, type TextKey, translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { DeleteAsk } from '../../../kit/DeleteAsk'
import { CheckIcon, HeartIcon, MicIcon, PlayIcon, StopIcon } from '../../../kit/icons'
import { PlusIcon, SayIcon, TrashIcon } from '../../../kit/moreIcons'
import { Sheet } from '../../../kit/Sheet'
import { Spinner } from '../../../kit/Spinner'
import { creditsPage, SOUND_CREDITS } from './credits'
import { BUILTIN_SOUND_CATEGORY, BUILTIN_SOUNDS, SOUND_CATEGORIES, type SoundCategory } from './ids'
import { type OwnSound, refreshSoundLibrary, type SoundShelfEntry, useSoundLibrary } from './library'
import { OrderSheet } from './OrderSheet'
import { OwnSoundSheet } from './OwnSoundSheet'
import { canShareOwnSounds, deleteOwnSound, type Likes, likeSound, offerOwnSound } from './ownSounds'
import { stopSound } from './playback'
import { readSoundPrefs, toggleSoundOn } from './prefs'
import { soundTitle } from './registry'
import { SOUND_CATEGORY_ICONS, SoundIcon } from './SoundIcon'
import styles from './SoundShelf.module.css'
import { useSoundPlayer } from './useSoundPlayer'

type SoundShelfProps = {
  onClose: () => void
  /** Sees to it that there is an account, before anything that needs one. */
  account?: () => Promise<unknown>
  /** Tells the support that a sound from a parent is not for children. */
  report?: (id: string) => Promise<unknown>
  /** Called when a sound was put at hand or made. */
  onWin?: () => void
}

/**
 * The family's own sounds come first. Filtering them out of the rest keeps that section from being
 * drawn twice under the same key.
 */
const SECTIONS: SoundCategory[] = ['own', ...SOUND_CATEGORIES.filter((category) => category !== 'own')]

/**
 * `entry` is missing on rows of the own section. `own` is set there, and also on a shelf row whose
 * id belongs to one of the family's sounds.
 */
type Row = { id: string; name: string; entry?: SoundShelfEntry; own?: OwnSound }
/**
 * What lies over the shelf: a word stands for one of the two sheets, a sound for the question
 * whether to delete it.
 */
type Nested = 'own' | 'order' | OwnSound

/**
 * Joins the library's sounds with the player's state and draws them by category. Playing, fetching
 * and calls to the service report failure through the player's one flag, so a single note above
 * the list serves them all.
 */
export default function SoundShelf({ onClose, account, report, onWin }: SoundShelfProps) {
  const library = useSoundLibrary()
  const player = useSoundPlayer()
  const [nested, setNested] = useState<Nested>()
  // The nested sheets and the delete question all close through `back`, so that this hook learns
  // of it.
  const back = useNestedBack(nested !== undefined, () => setNested(undefined))
  // Runs once for each opening. The refresh doesn't go through `attempt`, so its failure raises no
  // note over sounds that can be listed anyway. The returned `stopSound` is the cleanup: leaving
  // the shelf ends the sound being tried.
  useEffect(() => {
    void quietly(refreshSoundLibrary)
    return stopSound
  }, [])

  /** Does something that the service has a part in. */
  async function attempt(work: () => Promise<unknown>): Promise<boolean> {
    // Takes away the note of an earlier failure before the new try.
    player.setFailed(false)
    try {
      await work()
      return true
    } catch {
      // The error ends here as a note and a `false`, so callers don't need a catch and can still
      // undo what they showed.
      player.setFailed(true)
      return false
    }
  }

  // Taking a sound away needs no network and returns at once. Putting one at hand fetches it
  // first, and if that fails it stays off, so nothing is marked as at hand that couldn't be
  // loaded.
  async function keepAtHand({ id }: Row) {
    if (readSoundPrefs().on.includes(id)) return toggleSoundOn(readSoundPrefs(), id, false)
    if (!(await player.fetchSound(id))) return
    // The preferences are read anew, because they may have changed while the sound was being
    // fetched; an older copy could undo that change.
    toggleSoundOn(readSoundPrefs(), id, true)
    onWin?.()
  }

  const shelf = withBuiltins(library.shelf)
  const ownOf = (id: string) => library.own.find((sound) => sound.id === id)
  // A sound of the family's that is also on the shelf gets two rows, one under `own` and one under
  // its category. The second carries `own` too, and so shows its status in place of the like
  // button: nobody likes their own sound here.
  const rowsOf = (category: SoundCategory): Row[] =>
    category === 'own'
      ? library.own.map((own) => ({ id: own.id, name: own.name, own }))
      : shelf
          .filter((entry) => entry.category === category)
          .map((entry) => ({
            id: entry.id,
            name: entry.name ?? soundTitle(entry.id),
            entry,
            own: ownOf(entry.id),
          }))

  return (
    <Sheet title={translate('snd.more')} onClose={onClose} tall>
      <div class={styles.ways}>
        <button type="button" class={classes(controls.patch, controls.lav)} onClick={() => setNested('own')}>
          <MicIcon />
          {translate('snd.own.title')}
        </button>
        <button
          type="button"
          class={classes(controls.patch, controls.peach)}
          onClick={() => setNested('order')}
        >
          <SayIcon />
          {translate('snd.order.title')}
        </button>
      </div>
      {player.hasFailed && (
        <p class={classes(controls.note, controls.error, styles.error)} role="alert">
          {translate('snd.shelf.noNet')}
        </p>
      )}
      {SECTIONS.map((category) => {
        const rows = rowsOf(category)
        const Icon = SOUND_CATEGORY_ICONS[category]
        // A category without sounds loses its heading too, as does `own` until the family has made
        // something.
        if (rows.length === 0) return null
        return (
          <section key={category} class={styles.section}>
            <h3 class={controls.label}>
              <Icon size="1.5em" aria-hidden="true" />
              {translate(`snd.cat.${category}`)}
            </h3>
            <ul>
              {rows.map((row) => (
                <li key={row.id} class={styles.row}>
                  <PlayButton
                    row={row}
                    isPlaying={player.playing?.id === row.id}
                    isBusy={player.busy === row.id}
                    onPress={() => player.choose(row.id)}
                  />
                  <div class={styles.words}>
                    <b>{row.name}</b>
                    <Credits id={row.id} />
                    <span class={styles.actions}>
                      {row.own ? (
                        <small>{statusText(row.own)}</small>
                      ) : (
                        row.entry && <LikeButton entry={row.entry} account={account} attempt={attempt} />
                      )}
                      {category === 'parents' && report && (
                        <ReportButton onReport={() => attempt(() => report(row.id))} />
                      )}
                    </span>
                    {category === 'own' && row.own && canOffer(row.own, account !== undefined) && (
                      <OfferButton
                        onOffer={() =>
                          attempt(async () => {
                            // The account has to be there before the offer; if that fails, nothing
                            // is offered and the note appears.
                            await account?.()
                            // Asked again because TypeScript doesn't carry the check outside into
                            // this callback.
                            if (row.own) await offerOwnSound(row.own)
                          })
                        }
                      />
                    )}
                  </div>
                  {row.own && (row.own.local || canShareOwnSounds()) && (
                    <button
                      type="button"
                      class={controls.bare}
                      aria-label={translate('snd.own.delete', { name: row.name })}
                      onClick={() => setNested(row.own)}
                    >
                      <TrashIcon />
                    </button>
                  )}
                  <AddButton isOn={player.prefs.on.includes(row.id)} onPress={() => keepAtHand(row)} />
                </li>
              ))}
            </ul>
          </section>
        )
      })}
      {nested === 'own' && (
        <OwnSoundSheet onClose={back} onSaved={onWin} onLost={() => player.setFailed(true)} />
      )}
      {nested === 'order' && <OrderSheet onClose={back} account={account} />}
      {typeof nested === 'object' && (
        <DeleteAsk
          title={translate('snd.own.deleteQ')}
          what={nested.name}
          onKeep={back}
          onDelete={() => {
            // Closes the question at once and leaves the deletion to run. `nested` is still the
            // sound in this closure, although the state has been cleared, and a failure shows on
            // the shelf beneath.
            back()
            void attempt(() => deleteOwnSound(nested))
          }}
        />
      )}
    </Sheet>
  )
}

/** The sounds that come with the app, unless the service tells of them itself, and then the shelf's. */
function withBuiltins(shelf: SoundShelfEntry[]): SoundShelfEntry[] {
  // The service's entry wins: if the shelf brings `rain`, the built-in one is left out, and the
  // name and likes of the service are shown. Ids stay unique this way, which the row keys depend
  // on. The null name makes `rowsOf` fall back to `soundTitle`.
  const builtins = BUILTIN_SOUNDS.filter((id) => shelf.every((entry) => entry.id !== id)).map((id) => ({
    id,
    kind: 'builtin',
    category: BUILTIN_SOUND_CATEGORY[id],
    name: null,
    likes: 0,
    liked: false,
    ms: null,
  }))
  return [...builtins, ...shelf]
}

/**
 * Only a sound never offered or turned down can be offered; other statuses rule it out. A local
 * one needs an account to be had, one that isn't local needs sharing to be possible already. So a
 * local sound with a null status and no account gets no button.
 */
const canOffer = ({ status, local }: OwnSound, hasAccount: boolean) =>
  (status === null || status === 'rejected') && (local ? hasAccount : canShareOwnSounds())

/**
 * A null status means the sound was never offered, so its length is told instead: 61,500 ms go to
 * `clockText` as 62 seconds. Statuses other than `rejected` have a text of their own under their
 * name.
 */
function statusText({ status, reason, ms }: OwnSound): string {
  if (status === null) return translate('snd.own.yours', { t: clockText(Math.round(ms / 1000)) })
  if (status !== 'rejected') return translate(`snd.own.${status}`)
  // The reason comes as data, so the key made from it may not exist. The catalogue is asked first,
  // and an unknown reason reads as the general one instead of a bare key.
  const why = `coll.reason.${reason}`
  const known: TextKey = hasTextKey(why) ? why : 'coll.reason.misc'
  return translate('snd.own.rejected', { why: translate(known) })
}

type PlayButtonProps = { row: Row; isPlaying: boolean; isBusy: boolean; onPress: () => void }

const PlayButton = ({ row: { id, name }, isPlaying, isBusy, onPress }: PlayButtonProps) => (
  <button
    type="button"
    class={styles.play}
    aria-label={translate(isPlaying ? 'snd.stop' : 'snd.play', { name })}
    aria-pressed={isPlaying}
    onClick={onPress}
  >
    {isBusy ? <Spinner /> : <SoundIcon id={id} size={22} />}
    <span class={styles.mark}>{isPlaying ? <StopIcon /> : <PlayIcon />}</span>
  </button>
)

const AddButton = ({ isOn, onPress }: { isOn: boolean; onPress: () => void }) => (
  <button type="button" class={classes(controls.chip, styles.add)} aria-pressed={isOn} onClick={onPress}>
    {isOn ? <CheckIcon /> : <PlusIcon />}
    {translate(isOn ? 'snd.shelf.on' : 'snd.shelf.add')}
  </button>
)

function Credits({ id }: { id: string }) {
  const credits = SOUND_CREDITS[id]
  // Most sounds need no naming, and their lookup gives undefined.
  if (!credits) return null
  return (
    <small class={styles.credits}>
      <a href={creditsPage(id)} target="_blank" rel="noreferrer">
        {credits.artist}
      </a>
      ·
      <a href={credits.licenseUrl} target="_blank" rel="noreferrer">
        {credits.license}
      </a>
    </small>
  )
}

/**
 * Resolves to whether the work got through, and doesn't reject when it fails.
 */
type Attempt = (work: () => Promise<unknown>) => Promise<boolean>
type LikeButtonProps = { entry: SoundShelfEntry; account?: () => Promise<unknown>; attempt: Attempt }

function LikeButton({ entry, account, attempt }: LikeButtonProps) {
  // Unset until the first press. From then on it hides the entry's own numbers, even if the
  // library brings newer ones while the row stays.
  const [changed, setChanged] = useState<Likes>()
  const now = changed ?? entry
  async function like() {
    // With neither an account to be had nor sharing possible, the press does nothing.
    if (!account && !canShareOwnSounds()) return
    const liked = !now.liked
    // Shown before the service answers: 4 likes and no heart become 5 with a heart at once. The
    // answer of `likeSound` then replaces the guess.
    setChanged({ liked, likes: now.likes + (liked ? 1 : -1) })
    const send = async () => {
      await account?.()
      setChanged(await likeSound(entry.id, liked))
    }
    // Without an account to offer, a like that doesn't get through is nothing to trouble a parent with.
    const isDone = account ? await attempt(send) : await quietly(() => send().then(() => true))
    // `now` is still that of the render in which the button was pressed, so 5 goes back to 4.
    // `send` resolves to undefined, which would look like a failure here; that is why the quiet
    // way turns its success into true.
    if (!isDone) setChanged({ liked: now.liked, likes: now.likes })
  }
  return (
    <button
      type="button"
      class={styles.like}
      aria-label={translate('coll.likeAria', { n: now.likes })}
      aria-pressed={now.liked}
      onClick={like}
    >
      <HeartIcon lit={now.liked} />
      {now.likes}
    </button>
  )
}

function ReportButton({ onReport }: { onReport: () => Promise<boolean> }) {
  // Set only when the report got through, so a failed one leaves the button for another try. It
  // lives in this row alone and is forgotten when the shelf closes.
  const [isReported, setReported] = useState(false)
  if (isReported) return <small role="status">{translate('coll.reported')}</small>
  return (
    <button type="button" class={styles.link} onClick={async () => setReported(await onReport())}>
      {translate('coll.report')}
    </button>
  )
}

const OfferButton = ({ onOffer }: { onOffer: () => void }) => (
  <button type="button" class={styles.link} onClick={onOffer}>
    {translate('snd.own.offerLater')}
  </button>
)
