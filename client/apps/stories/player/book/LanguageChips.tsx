import { dirOf, isLanguage, LANGUAGE_NAMES } from '../../../../../shared/i18n/languages'
import controls from '../../../../kit/controls.module.css'
import { CheckIcon } from '../../../../kit/icons'
import { GlobeIcon } from '../../../../kit/moreIcons'

type LanguageChip = { id: string; lang: string }

type LanguageChipsProps<Chip extends LanguageChip> = {
  chips: readonly Chip[]
  /** The chosen one; it can't be chosen again. */
  lang: string
  onPick: (chip: Chip) => void
  /** Marks the chosen one with more than its colour. */
  hasCheck?: boolean
}

/** Languages by their own names, each written its own way. */
export function LanguageChips<Chip extends LanguageChip>(inputs: LanguageChipsProps<Chip>) {
  return inputs.chips.map((chip) => {
    const isChosen = chip.lang === inputs.lang
    return (
      <button
        key={chip.id}
        type="button"
        class={controls.chip}
        lang={chip.lang}
        dir={dirOf(chip.lang)}
        aria-pressed={isChosen}
        onClick={() => !isChosen && inputs.onPick(chip)}
      >
        {isChosen && inputs.hasCheck ? <CheckIcon /> : <GlobeIcon />}
        {isLanguage(chip.lang) ? LANGUAGE_NAMES[chip.lang] : chip.lang}
      </button>
    )
  })
}
