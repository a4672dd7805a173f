/** Without the marks that make letters run backwards: nothing a family writes needs them, and they hide what a name says. */
export const withoutOverrides = (text: string) => text.replace(/[\u202d\u202e]/g, '')
