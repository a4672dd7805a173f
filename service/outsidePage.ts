/*
 * Draws a page of forms and carries out what they post, through the family app and the developers
 * made from the same desk. A posted form is checked first, then actOn does the deed and returns a
 * short note, and the page is drawn again with that note on top. Accounts, codes and waiting
 * phones are read at each drawing, so they show what the deed has changed.
 */
import type { Context } from 'hono'
import { html } from 'hono/html'
import * as z from 'zod/mini'
import { notFound } from './answers.ts'
import { developersOf } from './developers.ts'
import type { Family } from './families.ts'
import { familyAppOf } from './familyApp.ts'
import { ENCLOSURES, SAMPLE_TEXT, sampleLetter } from './sampleLetter.ts'
import type { Desk } from './service.ts'

/** A page to do by hand what people do outside the app: read mail, use the family app, answer in the chat. */
export function outsidePage(desk: Desk) {
  const { families, codes, qrSessions, now } = desk
  const familyApp = familyAppOf(desk)
  const developers = developersOf(desk)

  async function actOn(form: z.infer<typeof FORM>) {
    if (form.do === 'open') {
      familyApp.openAccount()
      return 'Opened'
    }
    // With no account to choose from, browsers send no `account` at all, and it becomes an empty
    // string here.
    const { account = '', qr } = form
    if (form.do === 'transfer') return `The transfer code is ${familyApp.transferCode(account)}`
    if (form.do === 'write') {
      // Browsers send a checkbox only when it is ticked, so the presence of its name decides, not
      // its value.
      const enclosures = ENCLOSURES.filter((enclosure) => enclosure in form)
      // Forms end their lines as typewriters do.
      const text = form.text?.replaceAll('\r\n', '\n')
      // The first account that isn't the addressee's; when there is no other, the addressee's own.
      const formerAccount = families.all().find(({ id }) => id !== account)?.id ?? account
      developers.write(await sampleLetter(desk, { text, enclosures, formerAccount }), account)
      return 'Written'
    }
    // Both `approve` and `ask` arrive here; `approve` passes no `who`.
    const who = form.do === 'ask' ? { name: 'Ann', family: ['Mira', 'Leo'] } : undefined
    familyApp.approve(account, { id: qr, who })
    return 'The phone is let in'
  }

  function page(note = '') {
    const accounts = families.all().reverse()
    const choice = html`<select name="account" aria-label="Account">
      ${accounts.map((family) => html`<option value="${family.id}">${nameOf(family)}</option>`)}
    </select>`
    const mails = codes.mailed().map(({ email, code, madeAt, isSpent }) => {
      // Rounded down: a code made 119 seconds ago shows as 1 min ago.
      const minutes = Math.floor((now() - madeAt) / 60_000)
      return html`<li>${email}: <b>${code}</b> ${isSpent ? 'used' : `${minutes} min ago`}</li>`
    })
    // Each phone has its own form, whose hidden `qr` tells actOn which session to approve.
    const phones = qrSessions.waiting().map(
      ({ id, verification }) => html`<form method="post">
        <b>${verification}</b> <input type="hidden" name="qr" value="${id}"> ${choice}
        <button name="do" value="approve">Let it in</button>
        <button name="do" value="ask">Let it in as Ann</button>
      </form>`,
    )
    // The html tag escapes plain strings such as the note, while nested html results go in as
    // markup.
    return html`<!doctype html>
      <meta name="viewport" content="width=device-width">
      <meta name="color-scheme" content="light dark">
      <title>Outside the app</title>
      <style>
        body { font: 17px/1.6 system-ui; max-width: 44rem; margin: 2rem auto; padding: 0 1rem }
        h2 { margin-top: 2.5rem } b { letter-spacing: .1em }
        textarea { width: 100%; box-sizing: border-box } textarea, button, select { font: inherit }
        label { margin-inline-end: 1rem; white-space: nowrap }
      </style>
      <h1>Outside the app</h1>
      <p><a href="_outside">Look again</a> · <a href="_faults">Faults of the service</a></p>
      <p role="status"><strong>${note}</strong></p>

      <h2>Mail</h2>
      <ul>${mails.length ? mails : html`<li>No codes yet</li>`}</ul>

      <h2>The family app</h2>
      <form method="post"><button name="do" value="open">Open an account with two children</button></form>
      <form method="post">${choice} <button name="do" value="transfer">Show a transfer code</button></form>
      <p>${phones.length ? 'Phones that show a QR code:' : 'No phone shows a QR code.'}</p>
      ${phones}

      <h2>The developers</h2>
      <form method="post">
        <p>To ${choice}</p>
        <textarea name="text" rows="10" aria-label="Text">${SAMPLE_TEXT}</textarea>
        <p>${ENCLOSURES.map((name) => html`<label><input type="checkbox" name="${name}"> ${name}</label> `)}</p>
        <button name="do" value="write">Write</button>
      </form>`
  }

  return {
    show: (c: Context) => c.html(page()),
    async act(c: Context) {
      const form = FORM.safeParse(await c.req.parseBody())
      if (!form.success) throw notFound()
      return c.html(page(await actOn(form.data)))
    },
  }
}

/**
 * An empty login address or an empty list of names is falsy, so `||` moves on to the next choice;
 * `??` would stop at the empty string.
 */
const nameOf = ({ id, loginEmail, babies, cast }: Pick<Family, 'id' | 'loginEmail' | 'babies' | 'cast'>) =>
  loginEmail || [...babies, ...cast].map(({ name }) => name).join(', ') || `Account ${id.slice(0, 4)}`

/**
 * Loose, because the ticked enclosures come under names that aren't listed here; a plain object
 * schema would drop them before actOn looks.
 */
const FORM = z.looseObject({
  do: z.enum(['open', 'transfer', 'approve', 'ask', 'write']),
  account: z.optional(z.string()),
  qr: z.optional(z.string()),
  text: z.optional(z.string()),
})
