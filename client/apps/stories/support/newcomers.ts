import { safeHas } from '../../../core/platform/storage'

export const FIRST_LAUNCH = 'st.poll.first'
export const POLL_DONE = 'st.poll.done'

/** Whether it is worth while to load the rules by which a parent is invited to the survey. */
export const mayBeInvited = () => safeHas(FIRST_LAUNCH) && !safeHas(POLL_DONE)
