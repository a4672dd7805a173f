/*
 * Runs `tryScreens` with `even`, apart from the `odd` run.
 */
import { tryScreens } from './screens'

tryScreens('even')
