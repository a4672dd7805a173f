import type { ComponentChild, ComponentChildren } from 'preact'
import { isNative } from '../../../../core/platform/app'
import { isHelpLinkTopic, openHelpLink } from '../../../../core/session/helpLinks'
import { isAppLinkTarget } from '../../../../core/session/links'
import { TestReleaseCard } from '../cards/TestReleaseCard'
import { AppLinkPill } from './AppLinkPill'
import { ChatTable } from './ChatTable'
import styles from './DevText.module.css'
import { type ChatLink, findLinks } from './links'
import { type ChatBlock, splitBold, splitChatBlocks } from './markup'

type OnOpen = (target: string) => void

/** A text with more of them is shown as it stands: nobody means it, and to draw it would hold up the page. */
const MOST_MARKS = 400
const MARKS = /\*\*|\]\(app:|https?:|[|\n]/g

const TEST_RELEASE = /^test\/([\da-f]{8})$/

/** A text of the developers. `onOpen` opens a screen of the app; without it, links into the app do nothing. */
export function renderDevText(text: string, onOpen?: OnOpen): ComponentChildren {
  if ((text.match(MARKS)?.length ?? 0) > MOST_MARKS) return <p class={styles.unmarked}>{text}</p>
  const blocks = splitChatBlocks(text)
  const [first] = blocks
  if (blocks.length === 1 && first?.kind === 'paragraph') return renderChatInline(first.text, onOpen)
  return blocks.map((block, index) => <Block key={index} block={block} onOpen={onOpen} />)
}

function Block({ block, onOpen }: { block: ChatBlock; onOpen?: OnOpen }) {
  if (block.kind === 'paragraph') return <p>{renderChatInline(block.text, onOpen)}</p>
  if (block.kind === 'table') {
    if (block.rows.length === 0) return null
    return <ChatTable rows={block.rows} renderCell={(text) => renderChatInline(text, onOpen)} />
  }
  const List = block.isNumbered ? 'ol' : 'ul'
  return (
    <List class={styles.list}>
      {block.items.map((item, index) => (
        <li key={index}>{renderChatInline(item, onOpen)}</li>
      ))}
    </List>
  )
}

/** Words with what is bold and what can be followed. */
export const renderChatInline = (text: string, onOpen?: OnOpen): ComponentChildren =>
  splitBold(text).map((piece, index) => {
    const words = renderLinks(piece, onOpen)
    return index % 2 === 1 ? <b key={index}>{words}</b> : words
  })

function renderLinks(text: string, onOpen?: OnOpen): ComponentChildren {
  const pieces: ComponentChild[] = []
  let at = 0
  for (const link of findLinks(text)) {
    const words = text.slice(link.from, link.to)
    pieces.push(text.slice(at, link.from), renderLink(link, onOpen) ?? words)
    at = link.to
  }
  return [...pieces, text.slice(at)]
}

/** Nothing for a link that leads nowhere. */
function renderLink({ target, label }: ChatLink, onOpen?: OnOpen): ComponentChild {
  if (label === undefined) {
    if (!isAddress(target)) return undefined
    return (
      <a class={styles.address} dir="ltr" href={target} target="_blank" rel="noreferrer">
        {target}
      </a>
    )
  }
  const release = TEST_RELEASE.exec(target)?.[1]
  if (release) return <TestReleaseCard id={release} label={label} />
  const isHelp = target.startsWith('help-') && isHelpLinkTopic(target.slice('help-'.length))
  if (!isHelp && !isAppLinkTarget(target)) return undefined
  const follow = onOpen && (() => (isHelp ? openHelpLink(target, onOpen) : onOpen(target)))
  return <AppLinkPill href={`app://${target}`} label={label} onFollow={follow} />
}

/** Whether it can be opened beside the app: HTML can't, and the shell would put its own address in the app's place. */
function isAddress(text: string): boolean {
  try {
    return new URL(text).origin !== location.origin || !isNative()
  } catch {
    return false
  }
}
