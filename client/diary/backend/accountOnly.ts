/** What only an account with the service can do: other members, other devices, the assistant and the like. */

import { Refusal, registerHandler } from './router'

/**
 * Each line holds a method and a path parted by one space. The loop below splits on just that, so
 * a blank line or a doubled space would register a wrong route.
 */
const ACCOUNT_ONLY_ROUTES = `
POST invites
POST invites/redeem
GET space/members
DELETE space/members/:userId
POST space/leave
POST auth/transfer/start
POST auth/transfer/claim
POST auth/transfer/peek
POST auth/device/discard
POST auth/logout
POST auth/logout/all
GET auth/sessions
POST auth/sessions/adopt
POST auth/sessions/:id/revoke
POST me/email/start
POST me/email/confirm
POST auth/email/login
GET webhook
POST webhook
DELETE webhook
POST webhook/test
POST ai/ask
POST ai/undo
POST ai/scan
POST ai/lab-scan
PUT ai/lab-consent
DELETE ai/lab-consent
POST ai/speak
POST ai/hear
POST ai/quick
POST ai/feedback
POST feedback
GET messages
POST messages/read
POST messages/:id/reaction
POST messages/:id/rate-tap
`

// The trim takes off the line breaks beside the backticks, which would otherwise become two empty
// routes.
for (const route of ACCOUNT_ONLY_ROUTES.trim().split('\n')) {
  const [method = '', path = ''] = route.split(' ')
  // Throws before it reads a body or touches the diary.
  registerHandler(method, path, () => {
    throw new Refusal(409, 'err.needAccount')
  })
}
