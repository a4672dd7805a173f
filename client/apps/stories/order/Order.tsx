/*
 * Holds the sheet in which a story is ordered and then watched while it is made. `useOrder` keeps
 * the order itself, while this component keeps only what is open on top of the form. One of four
 * views is rendered, tested in this order: loading, progress, the choice of a tale, and the form,
 * in which the styles may take the place of the fields. Since progress is tested before the form,
 * sending switches the view without closing the sheet.
 */
import { useState } from 'preact/hooks'
import type { OwnStory } from '../../../../shared/stories/records'
import { translate } from '../../../core/text/catalogue'
import { useNestedBack } from '../../../kit/back'
import controls from '../../../kit/controls.module.css'
import { useEscape } from '../../../kit/escape'
import { Failure } from '../../../kit/Failure'
import { CloseIcon, WandIcon, WorldIcon } from '../../../kit/icons'
import { LongWait } from '../../../kit/LongWait'
import { ReadIcon } from '../../../kit/moreIcons'
import { RoundButton } from '../../../kit/RoundButton'
import { Sheet } from '../../../kit/Sheet'
import { Spinner } from '../../../kit/Spinner'
import { leaveAtHand } from '../content/atHand'
import { Heroes } from './Heroes'
import { Idea } from './Idea'
import { MakingProgress, OpenMade, WaitSteps } from './MakingView'
import { type OptionName, Options } from './Options'
import styles from './Order.module.css'
import type { OrderProps } from './props'
import { StylePage } from './StylePage'
import { TalePicker } from './TalePicker'
import { useMaking } from './useMaking'
import { type OrderState, useOrder } from './useOrder'

/** Orders a story about this family: who is in it, what it is about, how it looks and sounds. */
export default function Order(props: OrderProps) {
  // Empty until the order is ready. All hooks therefore stand above the first early return and
  // cope with a missing order, as their number must be the same in each render.
  const order = useOrder(props)
  const making = useMaking(order?.progress?.story)
  const [option, setOption] = useState<OptionName>()
  const [isPickingTale, setPickingTale] = useState(false)
  // Closing from within goes through the returned functions, not the plain setters, so that a
  // button, Escape and the way back all end in the same place.
  const leaveOption = useNestedBack(option !== undefined, () => setOption(undefined))
  const leaveTales = useNestedBack(isPickingTale, () => setPickingTale(false))
  useEscape(leaveOption, option !== undefined)
  useEscape(leaveTales, isPickingTale)
  // Shared by all views, so that the sheet keeps its title and shape when they change. `as const`
  // keeps `phone` a literal type instead of a string.
  const sheet = {
    title: translate('st.order.title'),
    tall: 'phone',
    wide: true,
    onClose: props.onClose,
  } as const

  // The story is left at hand before the caller is told, so it is already there for whatever
  // `onDone` sets off.
  const openMade = (story: OwnStory) => {
    leaveAtHand(story)
    props.onDone(story)
  }

  if (!order) {
    return (
      <Sheet {...sheet}>
        <div class={styles.wait}>
          <Spinner />
          <LongWait />
        </div>
      </Sheet>
    )
  }
  // `progress` may exist without a story: then `making` is empty, the clock tells the steps, and
  // there is no button to open anything. Both follow as soon as the story arrives.
  if (order.progress) {
    return (
      <Sheet {...sheet} dirty footer={making && <OpenMade making={making} onOpen={openMade} />}>
        {making ? <MakingProgress making={making} /> : <WaitSteps minutes={order.form.minutes} />}
      </Sheet>
    )
  }
  if (isPickingTale) {
    return (
      <Sheet {...sheet}>
        <TalePicker
          tales={props.tales}
          onBack={leaveTales}
          onAdd={(hero) => {
            // The hero goes into the order first; then the picker closes and the form shows it.
            order.addHero(hero)
            leaveTales()
          }}
        />
      </Sheet>
    )
  }
  // Closes an open option first, so that the plain form is there if it is shown again. The promise
  // isn't awaited; what goes wrong appears as `order.error` above the button.
  const send = () => {
    setOption(undefined)
    void order.send()
  }
  // Only a typed wish makes the form dirty; a chosen style or length doesn't. Pressing the chip of
  // the open option leaves it, while pressing another switches directly: with `lang` open,
  // `length` takes its place in one step.
  return (
    <Sheet
      {...sheet}
      dirty={order.form.wish !== ''}
      footer={
        <>
          <Failure text={order.error} />
          <button type="button" class={controls.main} onClick={send}>
            <WandIcon />
            {translate('st.order.go')}
          </button>
        </>
      }
    >
      {option === 'style' && !order.isContinuing ? (
        <StylePage order={order} onBack={leaveOption} />
      ) : (
        <>
          <Banners order={order} />
          <Idea order={order} age={props.age} />
          <Heroes order={order} onTales={() => setPickingTale(true)} />
          <Options
            order={order}
            open={option}
            onOpen={(name) => (name === option ? leaveOption() : setOption(name))}
          />
        </>
      )}
    </Sheet>
  )
}

/** What the new story belongs to. */
function Banners({ order }: { order: OrderState }) {
  // The second banner shows `sequel`, but its button clears the field `serial`, just as the first
  // clears `world`. Both may stand at once, and each is removed without the other.
  const { change, form, sequel } = order
  return (
    <>
      {form.world && (
        <div class={styles.banner}>
          <WorldIcon lit />
          <span>{translate('st.order.world', { title: form.world.title })}</span>
          <RoundButton name={translate('st.order.worldOff')} onClick={() => change({ world: null })}>
            <CloseIcon />
          </RoundButton>
        </div>
      )}
      {sequel && (
        <div class={styles.banner}>
          <ReadIcon />
          <span>{translate('st.order.serial', { title: sequel.title, n: sequel.n })}</span>
          <RoundButton name={translate('st.order.serialOff')} onClick={() => change({ serial: null })}>
            <CloseIcon />
          </RoundButton>
        </div>
      )}
    </>
  )
}
