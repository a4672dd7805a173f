import { translate } from '../../../../core/text/catalogue'
import controls from '../../../../kit/controls.module.css'
import { Sheet } from '../../../../kit/Sheet'
import { LanguageChips } from './LanguageChips'
import type { ShareControls } from './props'

type LanguageSheetProps = Pick<ShareControls, 'langs' | 'onLang'> & { lang: string; onClose: () => void }

/** The languages that a shared story can be had in. */
export const LanguageSheet = ({ lang, langs = [], onLang, onClose }: LanguageSheetProps) => (
  <Sheet title={translate('st.lang.book')} onClose={onClose}>
    <div class={controls.chips}>
      <LanguageChips
        chips={langs.map((one) => ({ id: one, lang: one }))}
        lang={lang}
        hasCheck
        onPick={(chip) => {
          onClose()
          onLang?.(chip.lang)
        }}
      />
    </div>
  </Sheet>
)
