/*
 * Offers a world's story in one version for each age band and starts it where the family left off.
 * The shown version follows the world's `open` id until a parent picks a band. Its parts are
 * marked from the list of heard ids, and the same list decides which part the button plays.
 */
import { useState } from 'preact/hooks'
import type { StoryWorld } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ReadIcon } from '../../../kit/moreIcons'
import { Segmented } from '../../../kit/Segmented'
import { Cover } from '../art/Cover'
import { lengthText } from '../browse/StoryTile'
import { heardIds, nextPartId } from '../content/heard'
import type { TaleWorldProps } from './props'
import styles from './Versions.module.css'

/** The world's story in the version for the child's age, and the others. */
export function Versions({ world, onPlay }: { world: StoryWorld; onPlay: TaleWorldProps['onPlay'] }) {
  const { open, versions } = world
  // Stays undefined until a parent picks, so a freshly loaded world can still move the selection.
  const [chosen, setChosen] = useState<number>()
  const band = chosen ?? versions.find(({ id }) => id === open)?.band
  // The first version steps in when `open` matches none or a chosen band is gone after a reload.
  // Only an empty list leaves nothing to show.
  const version = versions.find((one) => one.band === band) ?? versions[0]
  if (!version) return null

  const heard = heardIds()
  const parts = version.series?.parts ?? []
  const read = () => {
    const id = nextPartId(version, heard)
    // A story without parts, or an id that is not among them, goes by the version's own title.
    onPlay(id, parts.find((part) => part.id === id)?.title ?? version.title)
  }
  return (
    <section class={styles.versions}>
      {versions.length > 1 && (
        <Segmented
          value={version.band}
          items={versions.map((one) => [one.band, translate(`st.realm.band.${one.band}`)] as const)}
          label={world.title}
          onChange={setChosen}
        />
      )}
      <div class={classes(controls.card, styles.version)}>
        <span class={classes(controls.cut, styles.cover)}>
          <Cover id={version.id} art={version.art} />
        </span>
        <div>
          <h2 class={controls.storyTitle} dir="auto">
            {version.title}
          </h2>
          <small>{lengthText(version)}</small>
          {parts.length > 0 && (
            <ol class={styles.parts}>
              {parts.map((part, index) => (
                <li key={part.id} class={partLook(parts, index, heard)}>
                  {index + 1}
                </li>
              ))}
            </ol>
          )}
          <button type="button" class={classes(controls.main, styles.read)} onClick={read}>
            <ReadIcon />
            {translate('st.realm.read')}
          </button>
        </div>
      </div>
    </section>
  )
}

/**
 * Styles a part as heard, as next, or not at all. Next means unheard with a heard part just before
 * it, or the very first. With parts 1 and 3 of four heard, both 2 and 4 look next; with only part
 * 1 heard, 2 does and 3 stays plain.
 */
function partLook(parts: { id: string }[], index: number, heard: string[]) {
  const isHeard = (at: number) => heard.includes(parts[at]?.id ?? '')
  if (isHeard(index)) return styles.heard
  return index === 0 || isHeard(index - 1) ? styles.next : undefined
}
