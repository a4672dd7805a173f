import { Clipboard } from '@capacitor/clipboard'
import { quietly } from '../jobs'
import { nativeHas } from './call'

/**
 * Answers whether the text is in the clipboard now. A browser takes it only soon after a tap: what has yet to come is
 * promised to it then.
 */
export async function copyText(text: string | Promise<string>): Promise<boolean> {
  const isCopied = await quietly(async () => {
    if (typeof text === 'string' || typeof ClipboardItem === 'undefined' || isInShell()) {
      await copyNow(await text)
    } else await navigator.clipboard.write([new ClipboardItem({ 'text/plain': asFile(text) })])
    return true
  })
  return isCopied ?? false
}

/** Shells from before this plugin leave it to the page. */
const isInShell = () => nativeHas('Clipboard', 'write')

const copyNow = (text: string) =>
  isInShell() ? Clipboard.write({ string: text }) : navigator.clipboard.writeText(text)

/** Not every browser takes a promised text as it is. */
function asFile(text: Promise<string>): Promise<Blob> {
  const file = text.then((words) => new Blob([words], { type: 'text/plain' }))
  // A clipboard that refuses at once never looks at it.
  void quietly(() => file)
  return file
}
