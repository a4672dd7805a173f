/** Under these keys a sign-in and a sign-out note what a killed app or a lost connection may break off. */
export { SIGN_OUT } from '../../../core/session/refusal'
export const SIGN_IN = 'stories.session'
