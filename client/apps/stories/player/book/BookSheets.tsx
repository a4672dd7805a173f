/** The sheets over the book; they load apart from it. */

import { translate } from '../../../../core/text/catalogue'
import { Sheet } from '../../../../kit/Sheet'
import { VoiceChoices } from '../../voices/VoiceChoices'
import { LanguageSheet } from './LanguageSheet'
import { Menu } from './Menu'
import type { BookSheetsProps } from './openSheet'
import { PagesSheet } from './PagesSheet'
import { SheetSection } from './SheetSection'

export function BookSheets(sheets: BookSheetsProps) {
  const { sheet } = sheets
  if (sheet === 'menu') return <Menu {...sheets} />
  if (sheet === 'pages') return <PagesSheet {...sheets} />
  if (sheet === 'langs') {
    const { s, shareControls } = sheets.inputs
    return <LanguageSheet lang={s.lang} {...shareControls} onClose={sheets.onClose} />
  }
  return <RoleSheet {...sheets} role={sheet.role} />
}

function RoleSheet({ inputs: { own }, role, onClose, closeFor }: BookSheetsProps & { role: string }) {
  const character = own?.roles.find((one) => one.id === role)
  if (!own || !character) return null
  return (
    <Sheet title={character.name} onClose={onClose}>
      <SheetSection label={translate('st.voice.who')}>
        <VoiceChoices
          slot={role}
          family={own.family}
          casting={own.casting}
          onCast={(casting) => {
            own.onCast(casting)
            onClose()
          }}
          onRecord={(slot) => closeFor(() => own.onRecord(slot))}
        />
      </SheetSection>
    </Sheet>
  )
}
