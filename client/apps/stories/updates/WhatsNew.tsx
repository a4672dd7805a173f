/*
 * Shows release news in two places: a card with the leading items of one release, and a sheet with
 * all items of every release. Both draw their rows with the same item component and take the icon
 * colours from one repeating row of patches. Only the sheet marks the news as seen by itself; the
 * card leaves closing and opening more to its callbacks.
 */
import { useEffect } from 'preact/hooks'
import { formatDiary } from '../../../core/platform/clock'
import { parseDay } from '../../../core/platform/days'
import { intlLocale, translate, translatePlural } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { NextIcon } from '../../../kit/icons'
import { NewIcon } from '../../../kit/moreIcons'
import { PromptCard } from '../../../kit/PromptCard'
import { Sheet } from '../../../kit/Sheet'
import { markNewsSeen, type NewsItem, RELEASE_NOTES, type Release } from './news'
import styles from './WhatsNew.module.css'

/**
 * Limits the icons on the button only; the number in its text counts all the remaining items.
 */
const MORE_ICONS = 4

/** The news of one release, on a card over Home. */
export function WhatsNewCard(props: { guide: Release; onMore: () => void; onClose: () => void }) {
  const { guide, onMore, onClose } = props
  // With six items and a lead of two, the card lists two and leaves four behind the button.
  // Without a lead it lists them all, and the button is left out.
  const lead = guide.items.slice(0, guide.lead ?? guide.items.length)
  const others = guide.items.slice(lead.length)
  return (
    <PromptCard title={translate('whatsNew.title')} Icon={NewIcon}>
      <ul class={styles.items}>
        {lead.map((item, index) => (
          <Item key={item.head} item={item} index={index} text={item.text ?? item.sub} />
        ))}
      </ul>
      {others.length > 0 && (
        <button type="button" class={styles.more} onClick={onMore}>
          <span class={styles.icons} aria-hidden="true">
            {others.slice(0, MORE_ICONS).map(({ head, Icon }, index) => (
              <span key={head} class={classes(styles.icon, patchOf(lead.length + index))}>
                <Icon />
              </span>
            ))}
          </span>
          <span>
            <b>{translatePlural('whatsNew.more', others.length)}</b>
            {guide.more && <small>{translate(guide.more)}</small>}
          </span>
          <NextIcon />
        </button>
      )}
      <button type="button" class={controls.main} onClick={onClose}>
        {translate('whatsNew.ok')}
      </button>
    </PromptCard>
  )
}

/** The news of every release, the newest first. */
export default function WhatsNewSheet({ onClose }: { onClose: () => void }) {
  // Runs once after the sheet is mounted, so opening it is enough, however it is closed.
  useEffect(() => {
    markNewsSeen()
  }, [])
  // The list is kept with the oldest release first. toReversed makes a copy, whereas reverse would
  // turn round the shared list itself.
  return (
    <Sheet title={translate('whatsNew.title')} wide onClose={onClose}>
      {RELEASE_NOTES.toReversed().map((release) => (
        <section key={release.version} class={styles.release}>
          <h3>
            {translate('set.version', { v: release.version })} · {releaseDate(release.date)}
          </h3>
          <ul class={styles.items}>
            {release.items.map((item, index) => (
              <Item key={item.head} item={item} index={index} text={item.sub} />
            ))}
          </ul>
        </section>
      ))}
    </Sheet>
  )
}

const PATCHES = [controls.lav, controls.softPeach, controls.mint, controls.sun]
/**
 * Starts over after the last colour: index 5 gives 5 % 4 = 1, the second patch. The button on the
 * card counts on from the lead items, so its colours continue theirs.
 */
const patchOf = (index: number) => PATCHES[index % PATCHES.length]

/**
 * The caller chooses the text: the card prefers the item's own text and falls back to sub, the
 * sheet takes sub for every item.
 */
function Item({ item, index, text }: { item: NewsItem; index: number; text: NewsItem['sub'] }) {
  return (
    <li>
      <span class={classes(styles.icon, patchOf(index))}>
        <item.Icon />
      </span>
      <span>
        <b>{translate(item.head)}</b>
        <small>{translate(text)}</small>
      </span>
    </li>
  )
}

/** The year is only said when it isn't this one. */
function releaseDate(day: string, now = new Date()): string {
  // A release from last December gets its year as soon as January begins, because calendar years
  // are compared and not the time between.
  const date = parseDay(day)
  const isThisYear = date.getFullYear() === now.getFullYear()
  return formatDiary(date, intlLocale, {
    day: 'numeric',
    month: 'long',
    ...(!isThisYear && { year: 'numeric' }),
  })
}
