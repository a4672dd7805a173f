/*
 * Draws the start page of a story: its picture within one large button, its title, and chips for
 * the age and the main skills. `Backdrop` lies behind and `StoryPicture` fills the button; both
 * are exported, so that other screens can draw them. The page keeps no progress of its own: a
 * press calls `onStart`, and the caller decides what comes next.
 */
import type { Story } from '../../../../../shared/stories/records'
import { translate, translatePlural } from '../../../../core/text/catalogue'
import { classes } from '../../../../kit/classes'
import controls from '../../../../kit/controls.module.css'
import { PlayIcon } from '../../../../kit/icons'
import { usePageFocus } from '../../../../kit/pageFocus'
import { SkillIcon } from '../../../../kit/skillIcons'
import { Cover } from '../../art/Cover'
import { gameAgeBand, topSkills } from '../../content/playTables'
import styles from './Intro.module.css'
import moonlit from './moonlit.module.css'
import { type PictureSource, pictureUrl } from './pictures'

const MOST_SKILLS = 3

type IntroProps = { story: Story; pictures: PictureSource; onStart: () => void }

/** What the story is, for whom, and the one thing to press. */
export function Intro({ story, pictures, onStart }: IntroProps) {
  const heading = usePageFocus<HTMLHeadingElement>()
  // A story without scenes passes an empty list, and a scene that names no game passes `undefined`
  // along, as nothing is filtered here.
  const skills = topSkills(
    (story.scenes ?? []).map(({ game }) => game),
    MOST_SKILLS,
  )
  // The title carries the story's own language, which can differ from that of the controls, and
  // takes its direction from its text. Its `tabIndex` of -1 lets code focus it without making it a
  // stop for the Tab key.
  return (
    <main class={styles.intro}>
      <Backdrop story={story} pictures={pictures} />
      <button type="button" class={styles.start} aria-label={translate('st.play.start')} onClick={onStart}>
        <StoryPicture story={story} preferHd={pictures.preferHd} eager />
        <span class={classes(moonlit.button, styles.go)}>
          <PlayIcon />
          {translate('st.play.start')}
        </span>
      </button>
      <div class={styles.words}>
        <h1 ref={heading} class={controls.storyTitle} lang={story.lang} dir="auto" tabIndex={-1}>
          {story.title}
        </h1>
        <p class={styles.chips}>
          <span>{translatePlural('vac.age.years', gameAgeBand(story.age))}</span>
          {skills.map((skill) => (
            <span key={skill}>
              <SkillIcon skill={skill} />
              {translate(`st.skill.${skill}`)}
            </span>
          ))}
        </p>
      </div>
    </main>
  )
}

/** The story's own light behind everything. */
export function Backdrop({ story, pictures }: Omit<IntroProps, 'onStart'>) {
  // Without an address nothing is drawn, rather than an image with no source.
  const behind = pictureUrl(story, pictures)
  return behind ? <img class={styles.behind} src={behind} alt="" /> : null
}

type StoryPictureProps = { story: Story; preferHd?: boolean; eager?: boolean }

/**
 * The HD versions are handed on only if `preferHd` is set. A story without a `cover` goes by its
 * own id.
 */
export const StoryPicture = ({ story, preferHd, eager }: StoryPictureProps) => (
  <Cover
    class={styles.cover}
    id={story.cover ?? story.id}
    art={story.art}
    anim={story.anim}
    animHd={preferHd && story.animHd}
    imgHd={preferHd && story.imgHd}
    eager={eager}
    size={64}
  />
)
