/** Where a phone keeps copies of a diary that lives on it alone. */

import { Directory } from '@capacitor/filesystem'
import type { Place } from './wholeFile'

const fileOf = (name: string): Place => ({ path: `backup/${name}`, directory: Directory.Data })

/** Written in turns, so that one of them is whole at any moment. */
export const BACKUP_FILES = { main: fileOf('diary.json'), spare: fileOf('diary.2.json') } as const
export const EARLIER_BACKUPS = fileOf('prev')
