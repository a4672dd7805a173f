import { useState } from 'preact/hooks'
import type { ShareVideoJob, Story } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { Segmented } from '../../../kit/Segmented'
import { Sheet } from '../../../kit/Sheet'
import { LinkTab } from './LinkTab'
import styles from './ShareSheet.module.css'
import { VideoTab } from './VideoTab'

type Mode = ShareVideoJob['mode']

export type ShareStorySheetProps = {
  story: Story
  /** The narration for a video. */
  audioId?: string
  initialTab?: 'link' | 'video'
  initialMode?: Mode
  /** Opens another story's sheet on its video. */
  onJumpToStory?: (storyId: string, mode: Mode) => void
  onClose: () => void
}

/** Sends a story to people without the app: as a link, or as a video. */
export default function ShareStorySheet(props: ShareStorySheetProps) {
  const { story, initialTab = 'link', onClose } = props
  const [tab, setTab] = useState(initialTab)
  return (
    <Sheet title={translate('st.share.title')} onClose={onClose}>
      <Segmented
        class={styles.tabs}
        value={tab}
        items={[
          ['link', translate('st.share.tabLink')],
          ['video', translate('st.share.tabVideo')],
        ]}
        label={translate('st.share.title')}
        onChange={setTab}
      />
      {/* Both go on with their work, whichever is seen. */}
      <div role="tabpanel" aria-label={translate('st.share.tabLink')} hidden={tab !== 'link'}>
        <LinkTab key={story.id} story={story} />
      </div>
      <div role="tabpanel" aria-label={translate('st.share.tabVideo')} hidden={tab !== 'video'}>
        <VideoTab key={story.id} {...props} />
      </div>
    </Sheet>
  )
}
