/** The link under which a story opens in any browser: made when it is first wanted, until the parent closes it. */

import { useEffect, useRef, useState } from 'preact/hooks'
import type { Story } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { copyText } from '../../../core/platform/native/clipboard'
import { useShowing } from '../../../core/platform/showing'
import { api } from '../../../core/request/api'
import { unreadableAnswer } from '../../../core/request/errors'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { getToken } from '../../../core/session/token'
import { cameTooLate, canShareText, shareError, shareText } from '../../../core/storage/files'
import { translate } from '../../../core/text/catalogue'
import { storyErrorText } from '../content/errorText'
import { logStoryEvent } from '../content/reports'
import { storyPath } from '../content/send'

const COPIED_MS = 2_200

type ShareLink = { url?: string }

type LinkState = {
  url?: string
  isBusy: boolean
  /** When it was copied last; for a moment the sheet says so. */
  copiedAt?: number
  isRevoked: boolean
  /** What went wrong, for the person to read. */
  error?: string
  /** The link could be neither sent nor copied: it stands there to be taken by hand. */
  isByHand: boolean
}

const NOTHING_DONE = { error: undefined, isByHand: false, isRevoked: false, copiedAt: undefined }

export function useStoryLink({ id, title }: Pick<Story, 'id' | 'title'>) {
  const [state, setState] = useState<LinkState>({ ...NOTHING_DONE, isBusy: false })
  const change = (patch: Partial<LinkState>) => setState((last) => ({ ...last, ...patch }))
  const path = `${storyPath(id)}/share`
  const { url, copiedAt } = state
  const showing = useShowing()

  /** What the person has done since counts more than what the service knew when the sheet opened. */
  const isTouched = useRef(false)
  useEffect(() => {
    void quietly(async () => {
      const found = getToken() ? await api<ShareLink>(path) : {}
      if (!isTouched.current) change({ url: found.url })
    })
    return () => {
      isTouched.current = true
    }
  }, [])

  useEffect(() => {
    if (copiedAt === undefined) return
    const timer = setTimeout(change, COPIED_MS, { copiedAt: undefined })
    return () => clearTimeout(timer)
  }, [copiedAt])

  async function busily(job: () => Promise<Partial<LinkState>>) {
    isTouched.current = true
    change({ ...NOTHING_DONE, isBusy: true })
    try {
      change(await job())
    } catch (error) {
      change({ error: storyErrorText(error) })
    } finally {
      change({ isBusy: false })
    }
  }

  /** The link there is, or a new one; none any more once the sheet has gone. What fails is told here. */
  async function obtain(): Promise<string | undefined> {
    if (url) {
      change(NOTHING_DONE)
      return url
    }
    let made: string | undefined
    await busily(async () => {
      await ensureDeviceAccount()
      made = (await api<ShareLink>(path, { method: 'POST' })).url
      if (!made) throw unreadableAnswer()
      return { url: made }
    })
    return showing.aborted ? undefined : made
  }

  function tellCopied() {
    logStoryEvent('link_copy', { storyId: id })
    change({ copiedAt: Date.now() })
  }

  async function copy() {
    const link = obtain()
    const isCopied = await copyText(url ?? promised(link))
    if (!(await link)) return
    if (isCopied) tellCopied()
    else change({ isByHand: true, error: translate('err.shareFailed') })
  }

  async function send() {
    if (!canShareText()) return copy()
    const link = await obtain()
    if (!link) return
    try {
      if (await shareText(`${title} — Fenwyn\n${link}`)) logStoryEvent('link_send', { storyId: id })
      // Whoever closed the share sheet may want to paste the link somewhere.
      else if (await copyText(link)) tellCopied()
    } catch (error) {
      change({ isByHand: true, error: shareError(error) })
      if (!cameTooLate(error)) throw error
    }
  }

  const revoke = () =>
    busily(async () => {
      await api(path, { method: 'DELETE' })
      return { url: undefined, isRevoked: true }
    })

  return { ...state, isCopied: copiedAt !== undefined, copy, send, revoke }
}

async function promised(link: Promise<string | undefined>): Promise<string> {
  const url = await link
  if (!url) throw new Error('no link')
  return url
}
