/*
 * Runs `tryScreens` with `odd`, the counterpart of the `even` run.
 */
import { tryScreens } from './screens'

tryScreens('odd')
