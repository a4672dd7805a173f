import { classifyFailure } from '../reports/failureCodes'
import { RecoveryError } from '../session/recovery'
import { translate } from '../text/catalogue'

/** Keeps something on this device, or fails in words for a family: those of its stores are none. */
export async function saved<Result>(save: () => Promise<Result>): Promise<Result> {
  try {
    return await save()
  } catch (cause) {
    throw new RecoveryError(classifyFailure(cause).code, translate('err.saveFailed'), { cause })
  }
}
