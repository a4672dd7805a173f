/** The sounds that this device can play. The catalogue fills in all that doesn't come with the app. */

import { createStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'
import { isBuiltinSound, type SoundCategory } from './ids'

/** A sound of the shelf or of the family; without a `file` it has yet to be downloaded. */
export type LibrarySound = { name: string; cat: SoundCategory; file?: string }

export const librarySounds = createStore<ReadonlyMap<string, LibrarySound>>(new Map())
/** Newer copies of the sounds that come with the app, by id. */
export const builtinFiles = createStore<ReadonlyMap<string, string>>(new Map())

export const setLibrarySounds = librarySounds.set
export const setBuiltinFiles = builtinFiles.set

export const getLibrarySound = (id: string) => librarySounds.get().get(id)

export const isSoundAvailable = (id: string) => isBuiltinSound(id) || !!getLibrarySound(id)?.file

export const soundTitle = (id: string): string =>
  isBuiltinSound(id) ? translate(`snd.${id}`) : (getLibrarySound(id)?.name ?? '')
