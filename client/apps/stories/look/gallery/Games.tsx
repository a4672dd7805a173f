/** All games of the sample stories, each as children of 2, 3 and 4 play it. */

import { useEffect, useState } from 'preact/hooks'
import type { Scene, Spot, Story } from '../../../../../shared/stories/records'
import { SkillIcon } from '../../../../kit/skillIcons'
import { stageKind } from '../../content/gameBoxes'
import { GAME_SKILLS, type GameBand } from '../../content/playTables'
import { sfxUrl } from '../../content/spots'
import { artUrl } from '../../media/addresses'
import { SceneSpots } from '../../player/book/SceneSpots'
import { GameHost } from '../../player/games/GameHost'
import { createToner } from '../../player/games/tone'
import { Who } from '../../player/games/Who'
import styles from './Games.module.css'

/**
 * The page holds just the games found in the scenes of these stories, so a kind that none of them
 * plays doesn't appear.
 */
const STORIES = ['tock-en', 'bus-en', 'toys-en']
const BANDS: GameBand[] = [2, 3, 4]

/**
 * Made once for the module and shared by the `GameHost` of each figure, so drawing again doesn't
 * make another.
 */
const toner = createToner()

/** `game` shows only one of them, `hint` as for a child who doesn't know how to go on. */
export function Games({ game, hint = false }: { game?: string; hint?: boolean }) {
  // Empty until the stories have come; meanwhile the page shows the skills alone.
  const [stories, setStories] = useState<Story[]>([])
  useEffect(() => {
    // `Promise.all` keeps the order of `STORIES`, whichever answer comes first, and the state is
    // set once, when the last one is in.
    const load = async (id: string): Promise<Story> => (await fetch(`/api/stories/${id}`)).json()
    void Promise.all(STORIES.map(load)).then(setStories)
  }, [])
  return (
    <main class={styles.games}>
      <p class={styles.skills}>
        {Object.entries(GAME_SKILLS).map(([kind, skill]) => (
          <span key={kind}>
            <SkillIcon skill={skill} lit /> {kind}
          </span>
        ))}
      </p>
      {stories.flatMap((story) =>
        (story.scenes ?? []).map((scene) => {
          const kind = stageKind(scene.game)
          // Without `game`, or with an empty one, every kind passes; a name that matches no kind
          // leaves the skills alone.
          if (!kind || (game && game !== kind)) return null
          const art = artUrl(scene.art ?? '')
          // Scenes refer to text by its index in `segments`; an index outside the list gives an
          // empty text instead of an error.
          const text = (line: number) => story.segments[line]?.text ?? ''
          // One scene becomes three figures side by side, which is why the key needs the band
          // besides story and place.
          return BANDS.map((band) => (
            <figure key={`${story.id} ${scene.at} ${band}`}>
              <div class={styles.stage}>
                <img src={art} alt="" />
                {kind === 'who' ? (
                  <Search scene={scene} band={band} art={art} />
                ) : (
                  <GameHost
                    {...scene}
                    game={kind}
                    call={text(scene.at)}
                    labels={(scene.replies ?? []).map(text)}
                    visits={[artUrl('bus-5'), artUrl('bus-6')]}
                    band={band}
                    art={art}
                    hint={hint}
                    quiet
                    tone={toner.play}
                    act={(index) => console.info(`${kind} ${band}: answer ${index}`)}
                    say={(index) => console.info(`${kind} ${band}: reply ${index}`)}
                  />
                )}
              </div>
              <figcaption>
                {kind} {band}
              </figcaption>
            </figure>
          ))
        }),
      )}
    </main>
  )
}

/** `who` lies over the places of its picture, which do the rest. */
function Search({
  scene: { art: id = '', spots = [] },
  band,
  art,
}: {
  scene: Scene
  band: GameBand
  art: string
}) {
  // Each figure has its own list, so what is opened for one band stays closed for the others.
  const [opened, setOpened] = useState<number[]>([])
  const open = ({ line }: Spot) => line !== undefined && setOpened([...new Set([...opened, line])])
  return (
    <>
      <SceneSpots art={id} spots={spots} strictLocal={false} onTouch={open} />
      <Who
        art={art}
        spots={spots}
        opened={opened}
        soundUrl={(sound) => sfxUrl(null, sound)}
        band={band}
        playing={false}
      />
    </>
  )
}
