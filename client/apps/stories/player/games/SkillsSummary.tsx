/** For parents: what a child practised in the story that has just been played, and how to go on at home. */

import { useLayoutEffect, useRef, useState } from 'preact/hooks'
import { translate } from '../../../../core/text/catalogue'
import { useFocusWithin } from '../../../../kit/focus'
import { BackIcon } from '../../../../kit/icons'
import { useInertBehind } from '../../../../kit/inert'
import { useLatest } from '../../../../kit/latest'
import { RoundButton } from '../../../../kit/RoundButton'
import { Segmented } from '../../../../kit/Segmented'
import { SkillIcon } from '../../../../kit/skillIcons'
import { Picture } from '../../art/Picture'
import { GAME_SKILLS, type GameKind, topSkills } from '../../content/playTables'
import type { PlayedScene } from './flow'
import { type PictureSource, useScenePicture } from './pictures'
import styles from './SkillsSummary.module.css'

/**
 * A limit for one skill's pictures; further scenes still count when the skills are ranked.
 */
const MOST_PICTURES = 3

type SkillsSummaryProps = {
  /** The story's. */
  title: string
  /**
   * The scenes in the order they were played. One without a game is allowed and counts as a 'hide'
   * scene for its pictures.
   */
  played: readonly PlayedScene[]
  pictures: PictureSource
  onClose: () => void
}

/**
 * A modal page over the rest. The groups are worked out anew at each render, while the state holds
 * just the name of the chosen skill, so the texts and pictures shown always come from the current
 * groups.
 */
export function SkillsSummary({ title, played, pictures, onClose }: SkillsSummaryProps) {
  const page = useRef<HTMLDivElement>(null)
  // The key listener below is added once and would otherwise keep calling the onClose of the first
  // render.
  const latest = useLatest(onClose)
  useInertBehind(page)
  useFocusWithin(page)
  // The listener sits on the window, so Escape closes the page wherever the focus is. It must go
  // with the page, or a later Escape would call onClose again.
  useLayoutEffect(() => {
    const typed = (event: KeyboardEvent) => event.key === 'Escape' && latest.current()
    addEventListener('keydown', typed)
    return () => removeEventListener('keydown', typed)
  }, [])

  const groups = skillGroups(played)
  // The first group is chosen at the start. With no scenes played there may be none; then chosen
  // is undefined.
  const [chosen, choose] = useState(groups[0]?.skill)
  // Without a matching group the body is left out, but the head with its back button remains, so
  // the page can still be closed.
  const group = groups.find(({ skill }) => skill === chosen)
  return (
    <div
      ref={page}
      class={styles.page}
      role="dialog"
      aria-modal="true"
      aria-label={translate('st.adults.open')}
      tabIndex={-1}
    >
      <header class={styles.head}>
        <RoundButton name={translate('stock.back')} onClick={onClose}>
          <BackIcon />
        </RoundButton>
        <div>
          <p>
            {translate('st.adults.open')} · <bdi>{title}</bdi>
          </p>
          <h2>{translate('st.adults.title')}</h2>
        </div>
      </header>
      {group && (
        <div class={styles.body}>
          <Segmented
            class={styles.skills}
            label={translate('st.adults.title')}
            value={group.skill}
            items={groups.map(({ skill }) => [
              skill,
              <>
                <SkillIcon skill={skill} lit={skill === group.skill} />
                {translate(`st.skill.${skill}`)}
              </>,
            ])}
            onChange={choose}
          />
          <section class={styles.skill} role="tabpanel" aria-label={translate(`st.skill.${group.skill}`)}>
            <p class={styles.pictures}>
              {group.arts.slice(0, MOST_PICTURES).map((art, index) => (
                <ScenePicture key={`${art} ${index}`} art={art} pictures={pictures} />
              ))}
            </p>
            <p class={styles.note}>
              <SkillIcon skill={group.skill} />
              {translate(`st.skill.${group.skill}.parent`)}
            </p>
            <div class={styles.together}>
              <h3>{translate('st.adults.together')}</h3>
              <p>{translate(`st.skill.${group.skill}.tip`)}</p>
            </div>
          </section>
        </div>
      )}
    </div>
  )
}

/**
 * A component of its own because useScenePicture is a hook: called in the parent's loop, the
 * number of hooks would change with the number of pictures.
 */
const ScenePicture = ({ art, pictures }: { art: string; pictures: PictureSource }) => (
  <span class={styles.picture}>
    <Picture picture={useScenePicture({ art }, pictures)} />
  </span>
)

/** What was practised most comes first, each skill with the pictures of its scenes. */
function skillGroups(played: readonly PlayedScene[]) {
  // A scene without art adds no picture. Two scenes with the same art add it twice, which is why
  // the list above puts the index into its keys. For games of skills A, B, A with arts x, none, z,
  // the group of A gets x and z, and that of B stays empty but is still shown.
  return topSkills(played.map(({ game }) => game)).map((skill) => ({
    skill,
    arts: played.flatMap(({ game, art }) => (art && skillOf(game) === skill ? [art] : [])),
  }))
}

/**
 * The default applies to undefined alone, so a scene without a game gets the skill of 'hide'.
 */
const skillOf = (game: GameKind = 'hide') => GAME_SKILLS[game]
