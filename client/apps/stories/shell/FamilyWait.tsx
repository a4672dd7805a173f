/** Stands where a family's heroes matter while nobody knows yet who they are. */

import { translate } from '../../../core/text/catalogue'
import controls from '../../../kit/controls.module.css'
import { LongWait } from '../../../kit/LongWait'
import { Sheet } from '../../../kit/Sheet'
import { Spinner } from '../../../kit/Spinner'
import styles from './FamilyWait.module.css'

type FamilyWaitProps = { hasFailed: boolean; onRetry: () => void }

export default function FamilyWait({ hasFailed, onRetry }: FamilyWaitProps) {
  return (
    <div class={styles.wait}>
      {hasFailed ? (
        <>
          <p role="alert">{translate('err.network')}</p>
          <button type="button" class={controls.main} onClick={onRetry}>
            {translate('err.again')}
          </button>
        </>
      ) : (
        <>
          <Spinner />
          <LongWait />
        </>
      )}
    </div>
  )
}

/** Stands in for the order form, which would ask a family for the children it has. */
export const NoFamily = ({ onRetry, onClose }: { onRetry: () => void; onClose: () => void }) => (
  <Sheet title={translate('st.order.title')} onClose={onClose}>
    <FamilyWait hasFailed onRetry={onRetry} />
  </Sheet>
)
