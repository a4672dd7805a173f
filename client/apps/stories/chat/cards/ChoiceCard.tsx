/*
 * Draws one chip per choice, marks the one equal to chosen as pressed, and hands the tapped text
 * to onPick.
 */
import controls from '../../../../kit/controls.module.css'
import { CheckIcon } from '../../../../kit/icons'

/**
 * The text of a choice is also its key, so no two may be alike.
 */
type ChoiceCardProps = { choices: string[]; chosen?: string; onPick: (choice: string) => void }

/** Answers that take one tap. The chosen one can be sent again. */
export const ChoiceCard = ({ choices, chosen, onPick }: ChoiceCardProps) => (
  <div class={controls.chips}>
    {choices.map((choice) => (
      <button
        key={choice}
        type="button"
        class={controls.chip}
        aria-pressed={choice === chosen}
        onClick={() => onPick(choice)}
      >
        {choice === chosen && <CheckIcon />}
        {choice}
      </button>
    ))}
  </div>
)
