/*
 * Draws the thread from its end and adds older messages in steps as the reader scrolls up.
 * useDrawnPart keeps the first drawn message and restores the scroll position after each step;
 * Thread groups the drawn part by days and hands each entry to Message. A press on a quote first
 * has enough of the thread drawn and only then scrolls to it. Replies, reactions and choices are
 * passed up to the owner, which holds the thread.
 */
import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks'
import type { FeedbackMessage } from '../../../../shared/chat/records'
import { formatDiary } from '../../../core/platform/clock'
import { intlLocale, translate } from '../../../core/text/catalogue'
import { classes } from '../../../kit/classes'
import controls from '../../../kit/controls.module.css'
import { ReactIcon, ReplyIcon } from '../../../kit/moreIcons'
import { useStickToBottom } from '../../../kit/stick'
import { noteRateTap, storeRateLink } from '../support/rate'
import { Bubble, type BubbleProps } from './bubble/Bubble'
import { ChoiceCard } from './cards/ChoiceCard'
import { RateCard } from './cards/RateCard'
import { RecoveryCard } from './cards/RecoveryCard'
import { type DayEntry, days } from './days'
import { useLongPress } from './longPress'
import { sendRateTap } from './messages'
import styles from './Thread.module.css'

/** A long thread is drawn from its end, and more of it whenever the reader comes near to what is missing. */
const DRAWN_AT_ONCE = 12
/**
 * How far outside the visible list its upper marker already counts as near, so older messages are
 * usually there before the reader is.
 */
const AHEAD_PX = 800
const ABOVE_QUOTED_PX = 16
const AWAY_FROM_END_PX = 9

type MessageActions = Pick<BubbleProps, 'onOpen' | 'onFile'> & {
  onReply: (message: FeedbackMessage) => void
  /** Asks for a reaction; the menu opens beside the bubble. */
  onReact: (message: FeedbackMessage, bubble: DOMRect) => void
  onChoice: (message: FeedbackMessage, choice: string) => void
  /** The family is back in an earlier diary. */
  onReturned: () => void
}

/** The messages, the newest at the lower end and in view. */
export function Thread({ thread, ...actions }: MessageActions & { thread: FeedbackMessage[] }) {
  const list = useRef<HTMLDivElement>(null)
  // Built from the whole thread, not the drawn part, so a quote can be shown though its message
  // isn't drawn yet.
  const byId = useMemo(() => new Map(thread.map((message) => [message.id, message])), [thread])
  const { from, top, drawFrom } = useDrawnPart(list, thread)
  const entries = useMemo(() => days(thread.slice(from)), [thread, from])
  useStickToBottom(list)
  // Goes to the end when the number of messages changes. A reaction or another change within a
  // message leaves the reader where they are.
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = list.current.scrollHeight
  }, [thread.length])

  // Scrolls to a quoted message, which may have to be drawn first; if it isn't in the thread,
  // nothing scrolls.
  function scrollToMessage(id: string) {
    drawFrom(id, () => {
      const quoted = bubbleOf(list.current, id)
      if (!list.current || !quoted) return
      // A list at its end is held there while it grows, and a smooth start would be too slow to leave.
      list.current.scrollTop -= AWAY_FROM_END_PX
      // Both edges are measured in the window, so their difference is the distance within the
      // list. At 300 the list scrolls by 284, which leaves 16 above the message.
      const above = quoted.getBoundingClientRect().top - list.current.getBoundingClientRect().top
      list.current.scrollBy({ top: above - ABOVE_QUOTED_PX, behavior: 'smooth' })
    })
  }

  return (
    <div ref={list} class={styles.list}>
      <i ref={top} />
      {entries.map((entry) => (
        <Message
          key={entry.m.id}
          {...actions}
          {...entry}
          quoted={byId.get(entry.m.replyTo ?? '')}
          chosen={chosenOf(entry.m, thread)}
          onQuote={scrollToMessage}
        />
      ))}
      <i class={styles.end} />
    </div>
  )
}

/**
 * The id is escaped, as a quote or backslash in it would otherwise break the selector.
 */
const bubbleOf = (list: HTMLElement | null, id: string) =>
  list?.querySelector<HTMLElement>(`[data-message="${CSS.escape(id)}"]`)

/** The choice under a message that the family took last. */
function chosenOf({ id, cards }: FeedbackMessage, thread: FeedbackMessage[]): string | undefined {
  if (!cards?.choices.length) return undefined
  // A choice is answered by an ordinary message of the family that replies to this one with
  // exactly the choice's text. The search runs from the end, so a later answer replaces an earlier
  // one.
  const isAnswer = ({ fromDev, replyTo, text }: FeedbackMessage) =>
    !fromDev && replyTo === id && cards.choices.includes(text)
  return thread.findLast(isAnswer)?.text
}

type MessageProps = MessageActions &
  DayEntry & { quoted?: FeedbackMessage; chosen?: string; onQuote: (id: string) => void }

function Message({ m, day, first, quoted, chosen, onQuote, ...actions }: MessageProps) {
  const { fromDev, reaction, cards } = m
  const bubble = useRef<HTMLDivElement>(null)
  // Measures the bubble at the moment of asking, since its place on the screen changes with each
  // scroll. The long press, the button below and the bubble itself all come through here.
  const react = () => {
    if (bubble.current) actions.onReact(m, bubble.current.getBoundingClientRect())
  }
  const holding = useLongPress(react)
  // Without a link for this device no card is shown, even if the message asks for one.
  const rateLink = cards?.rate && storeRateLink()
  const time = formatDiary(Date.parse(m.at), intlLocale, { hour: '2-digit', minute: '2-digit' })
  return (
    <>
      {day && <h3 class={styles.day}>{day}</h3>}
      <div class={classes(styles.message, fromDev && styles.dev, first && !day && styles.turn)}>
        <div ref={bubble} class={styles.bubble} data-message={m.id} {...(fromDev && holding)}>
          <Bubble
            message={m}
            quoted={quoted}
            onOpen={actions.onOpen}
            onQuote={onQuote}
            onReact={react}
            onFile={actions.onFile}
          />
        </div>
        {cards && cards.choices.length > 0 && (
          <ChoiceCard
            choices={cards.choices}
            chosen={chosen}
            onPick={(choice) => actions.onChoice(m, choice)}
          />
        )}
        {fromDev && cards?.recovery && <RecoveryCard messageId={m.id} onReturned={actions.onReturned} />}
        {rateLink && (
          <RateCard
            link={rateLink}
            onFollow={() => {
              noteRateTap()
              void sendRateTap(m.id)
            }}
          />
        )}
        <p class={classes(styles.meta, reaction && styles.badged)}>
          <span>{fromDev && first ? `${translate('msg.dev')} · ${time}` : time}</span>
          {fromDev && (
            <button
              type="button"
              class={controls.bare}
              aria-label={translate('chat.reply')}
              onClick={() => actions.onReply(m)}
            >
              <ReplyIcon />
            </button>
          )}
          {fromDev && !reaction && (
            <button
              type="button"
              class={controls.bare}
              aria-label={translate('chat.react')}
              aria-haspopup="menu"
              onClick={react}
            >
              <ReactIcon />
            </button>
          )}
        </p>
      </div>
    </>
  )
}

/** How much of the thread is drawn. What comes in above leaves the rest where it is on the screen. */
function useDrawnPart(list: RefObject<HTMLDivElement | null>, thread: FeedbackMessage[]) {
  // Kept as an id, not a position, so the drawn part begins at the same message when the thread
  // changes. With fewer than twelve messages it is undefined, the search below gives -1, and the
  // whole thread is drawn from 0.
  const [oldest, setOldest] = useState(() => thread.at(-DRAWN_AT_ONCE)?.id)
  const from = Math.max(
    0,
    thread.findIndex(({ id }) => id === oldest),
  )
  const top = useRef<HTMLElement>(null)
  // The distance from the upper edge of the view to the end of the content, taken before older
  // messages come in; 0 means there is nothing to restore.
  const belowTop = useRef(0)
  const whenDrawn = useRef<(() => void) | undefined>(undefined)

  // Measures first and then moves the start back, as the old height is gone after the next draw.
  // The start must really change, or the layout effect that restores the position and calls then
  // won't run.
  function draw(id: string | undefined, then?: () => void) {
    belowTop.current = list.current ? list.current.scrollHeight - list.current.scrollTop : 0
    whenDrawn.current = then
    setOldest(id)
  }

  // Watches the marker above the first drawn message. From 189 the next start is 177, and the new
  // start sets up a new observer, which reports at once if the marker is still near. It ends when
  // the start reaches 0.
  useEffect(() => {
    if (from === 0 || !top.current) return
    const near = new IntersectionObserver(
      ([entry]) => {
        if (entry?.isIntersecting) draw(thread[Math.max(0, from - DRAWN_AT_ONCE)]?.id)
      },
      { root: list.current, rootMargin: `${AHEAD_PX}px` },
    )
    near.observe(top.current)
    return () => near.disconnect()
  }, [from, thread])
  // Runs before the browser paints, so the jump isn't seen. With a height of 2000 scrolled to 100
  // the distance is 1900; once the list is 3800 high, it scrolls to 1900 and the same messages
  // stay in view.
  useLayoutEffect(() => {
    if (list.current && belowTop.current)
      list.current.scrollTop = list.current.scrollHeight - belowTop.current
    belowTop.current = 0
    // Called after the position is restored, so the callback measures the final layout; cleared so
    // that it runs once.
    whenDrawn.current?.()
    whenDrawn.current = undefined
  }, [from])

  return {
    from,
    top,
    /** Draws the thread so far back that nothing more comes in above while the list scrolls to this message. */
    drawFrom(id: string, then: () => void) {
      // Message 20 asks for a start at 8, twelve before it. An unknown id gives -13, which draws
      // the whole thread.
      const wanted = thread.findIndex((message) => message.id === id) - DRAWN_AT_ONCE
      // Only a start further back needs a draw; otherwise the message is already there and the
      // callback runs at once.
      if (from > 0 && wanted < from) draw(thread[Math.max(0, wanted)]?.id, then)
      else then()
    },
  }
}
