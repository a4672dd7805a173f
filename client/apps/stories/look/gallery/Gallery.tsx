/**
 * Every control on one page, to be looked at: `?theme=dark&scale=2&preview=he`. `?show=games` shows all small games
 * instead, `?show=games&game=count&hint=1` one of them, `?show=shelf` and `?show=light` the sleep sounds. `npm run shots` builds it; it is no part of the app.
 */

import '../tokens.css'
import '../fonts.css'
import '../base.css'
import { type ComponentChildren, render } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import doll from '/assets/toys/doll.webp'
import { dirOf } from '../../../../../shared/i18n/languages'
import { quietly } from '../../../../core/platform/jobs'
import { currentLang, loadCurrentCatalogue } from '../../../../core/text/catalogue'
import { useNestedBack } from '../../../../kit/back'
import controls from '../../../../kit/controls.module.css'
import { DeleteAsk } from '../../../../kit/DeleteAsk'
import { Face, type FaceMember } from '../../../../kit/Face'
import * as firstIcons from '../../../../kit/icons'
import { MonthPick } from '../../../../kit/MonthPick'
import * as moreIcons from '../../../../kit/moreIcons'
import { useOverlay } from '../../../../kit/overlay'
import { Panel } from '../../../../kit/Panel'
import { PLACEHOLDER_ICONS } from '../../../../kit/placeholderIcons'
import { Segmented } from '../../../../kit/Segmented'
import { Sheet } from '../../../../kit/Sheet'
import { Slider } from '../../../../kit/Slider'
import { Toggle } from '../../../../kit/Toggle'
import { applyTextScale } from '../../shell/textScale'
import styles from './Gallery.module.css'
import { Games } from './Games'
import { isSoundScreen, Sounds } from './Sounds'

/**
 * The page draws every value in here as a component, so a new icon in either module shows up by
 * itself, and an export that isn't a component would break the grid. If both modules export the
 * same name, the second one wins.
 */
const icons = { ...firstIcons, ...moreIcons }

/**
 * `hint` is text because only its presence counts: `hint=0` turns the hint on just as `hint=1`
 * does.
 */
type Look = { theme?: string; scale?: number; dir?: string; show?: string; game?: string; hint?: string }

/**
 * Prepares the root element before it renders anything, so that the first drawing already has the
 * language, direction, theme and text size asked for.
 */
export async function showGallery(root: HTMLElement, look: Look = {}) {
  const { theme = 'light', scale = 1, dir, show, game, hint } = look
  // Waited for before rendering, so that controls which take their words from the catalogue don't
  // draw without them.
  await quietly(loadCurrentCatalogue)
  const page = document.documentElement
  page.lang = currentLang
  // A given `dir` wins over the direction of the language, so a mirrored layout can be looked at
  // in any language.
  page.dir = dir ?? dirOf(currentLang)
  page.dataset.theme = theme
  // Must stay ahead of the `--ts` line below, which has the last word on that property: a scale of
  // 2 ends as plain `2`.
  applyTextScale(scale)
  // The largest letters are for sheets alone, where most of the controls stand.
  page.style.setProperty('--ts', String(scale))
  // Games come first, then the sound screens; any other value of `show`, or none, leads to the
  // page of controls.
  if (show === 'games') render(<Games game={game} hint={hint !== undefined} />, root)
  else render(isSoundScreen(show) ? <Sounds first={show} /> : <Gallery />, root)
}

/**
 * The names serve as keys in both lists that are drawn from this, the faces and the switches of
 * the long sheet, so they must differ. The last entry shows a face without a role.
 */
const ROLES: [role: string | null, name: string][] = [
  ['girl', 'Девочка'],
  ['boy', 'Мальчик'],
  ['mom', 'Мама'],
  ['dad', 'Папа'],
  ['grandma', 'Бабушка'],
  ['pet', 'Зверь'],
  ['toy', 'Игрушка'],
  ['other', 'Тётя Таня'],
  [null, 'Без роли'],
]

/**
 * Cuts the form of address from the name, so the face is given `Таня` while the caption beside it
 * keeps `Тётя Таня`. `more` is spread last and may replace any field, as the samples do with
 * `sample`.
 */
const member = (role: string | null, name: string, more: Partial<FaceMember> = {}): FaceMember => ({
  id: '',
  name: name.replace('Тётя ', ''),
  role,
  ...more,
})

/**
 * Nothing here is saved or sent: each switch, slider and choice keeps its own state and starts
 * afresh on reload. The icons alternate by index, the odd ones lit, so both looks stand side by
 * side.
 */
function Gallery() {
  useOverlay()
  return (
    <main class={styles.page}>
      <h1>Управление</h1>
      <Group name="Лица">
        <div class={styles.roles}>
          {ROLES.map(([role, name]) => (
            <span key={name}>
              <Face c={member(role, name)} size="lg" />
              {name}
            </span>
          ))}
          <span>
            <Face c="narrator" size="lg" />
            Сказочница
          </span>
        </div>
        <div class={styles.between}>
          <Face c={member('girl', 'Мира', { sample: true })} size="xl" src={doll} />
          <Face c={member('dad', 'Папа', { sample: true })} size="lg" ring />
          <Face c={member('grandma', 'Баба')} size="lg" src="missing.webp" />
          <Face c={member('pet', 'Буся')} />
          <Face c={member('toy', 'Зая')} size="sm" />
        </div>
      </Group>
      <Group name="Кнопки">
        <Buttons />
      </Group>
      <Group name="Выбор">
        <Choice items={['Обычные', 'Крупные']} />
        <Choice items={['3 мин', '5 мин', '10 мин']} />
        <Choice items={['2 года', '3 года', '4 года', '5 лет', '6 лет', '7 лет']} />
        <Choice items={['Мягкая', 'Линия', 'Перо', 'Нет']} />
      </Group>
      <Group name="Переключатели">
        <div>
          <Switch label="Дышит вместе с голосом" on />
          <Switch label="Следующая сказка сама" />
          <Switch label="Напоминать вечером, что пора выбирать сказку" on />
          <Switch label="Скачивать новые сказки заранее, чтобы читать без интернета" wrap />
        </div>
      </Group>
      <Group name="Ползунки">
        <Sliders />
      </Group>
      <Group name="Календарь">
        <Calendar sel="2026-10-06" />
      </Group>
      <Group>
        <Calendar from="2026-09-10" to="2026-09-22" />
      </Group>
      <Group>
        <Calendar sel="2026-10-06" view="months" />
      </Group>
      <Group>
        <Calendar sel="2026-10-06" view="years" />
      </Group>
      <Group name="Поверх страницы">
        <Dialogs />
      </Group>
      <Group name="Значки">
        <div class={styles.icons}>
          {[...Object.values(icons), ...PLACEHOLDER_ICONS].map((Icon, index) => (
            <Icon key={String(index)} size={24} lit={index % 2 === 1} />
          ))}
        </div>
      </Group>
    </main>
  )
}

/**
 * Without a name there is no heading, and the card continues the group above it, as the later
 * calendars do.
 */
function Group({ name, children }: { name?: string; children: ComponentChildren }) {
  return (
    <>
      {name && <h2 class={controls.label}>{name}</h2>}
      <section class={`${controls.card} ${styles.group}`}>{children}</section>
    </>
  )
}

/**
 * The buttons have no handlers, and the pressed state of the chips is fixed, so they stay as
 * drawn. The long sheet shows the same set again, over the page.
 */
function Buttons() {
  return (
    <>
      <button type="button" class={controls.main}>
        <icons.WandIcon />
        Сочинить сказку
      </button>
      <div class={controls.two}>
        <button type="button" class={controls.second}>
          Позже
        </button>
        <button type="button" class={controls.danger}>
          Удалить
        </button>
      </div>
      <button type="button" class={controls.quiet}>
        Пропустить
      </button>
      <div class={styles.chips}>
        <button type="button" class={controls.chip} aria-pressed="true">
          <icons.HeartIcon />
          Дружба
        </button>
        <button type="button" class={controls.chip} aria-pressed="false">
          <icons.PlaceIcon />
          Море
        </button>
        <button type="button" class={controls.round} aria-label="Искать">
          <icons.SearchIcon />
        </button>
        <span class={controls.disc}>
          <icons.PlayIcon />
        </span>
        <span class={`${controls.badge} ${controls.mint}`}>Новое</span>
      </div>
      <input class={controls.field} placeholder="Имя" aria-label="Имя" />
      <button type="button" class={`${controls.patch} ${controls.peach} ${styles.patch}`}>
        <strong class={controls.title}>Сочинить сказку</strong>
        <span>Про что угодно</span>
      </button>
    </>
  )
}

/**
 * Starts on the second item, so the marked one isn't at the near edge: of `3 мин`, `5 мин` and `10
 * мин` it is `5 мин`. A label is also its value, so labels within one list must differ.
 */
function Choice({ items }: { items: string[] }) {
  const [value, setValue] = useState(items[1] ?? '')
  return <Segmented value={value} items={items.map((item) => [item, item] as const)} onChange={setValue} />
}

/**
 * `on` sets only the first state. After that the switch follows its own presses, and a changed
 * `on` from the parent would have no effect.
 */
function Switch({ on = false, ...props }: { on?: boolean; label: string; wrap?: boolean }) {
  const [isOn, setOn] = useState(on)
  return <Toggle {...props} on={isOn} onChange={setOn} />
}

/**
 * Each slider has a state of its own, so moving one leaves the others alone. The starting values
 * are all multiples of the step of 5, and the warmth of 25 lies inside its marked band of 15 to
 * 35.
 */
function Sliders() {
  const [volume, setVolume] = useState(40)
  const [minutes, setMinutes] = useState(45)
  const [warmth, setWarmth] = useState(25)
  const [light, setLight] = useState(75)
  // Spread before the other properties, so a slider can replace a part of it: the `min` of 10 for
  // warmth and brightness wins over the 0 here.
  const percent = { min: 0, max: 100, step: 5 }
  return (
    <>
      <Slider {...percent} value={volume} onChange={setVolume} label="Громкость" hint="как шёпот" />
      <Slider
        value={minutes}
        min={0}
        max={120}
        step={5}
        ticks={{ step: 15, label: 30 }}
        onChange={setMinutes}
        label="Сколько звучать"
      />
      <Slider
        {...percent}
        min={10}
        value={warmth}
        onChange={setWarmth}
        label="Тепло"
        band={[15, 35]}
        hint="для сна"
      />
      <div class={styles.between}>
        Яркость
        <Slider {...percent} min={10} value={light} onChange={setLight} label="Яркость" slim />
        {light}
      </div>
    </>
  )
}

/**
 * At least one of `sel` and `from` is needed, because the month that opens is worked out from
 * them; with neither, the date would be invalid.
 */
type CalendarProps = { sel?: string; from?: string; to?: string; view?: 'months' | 'years' }

function Calendar({ sel, from, to, view }: CalendarProps) {
  // The picker has no property for opening on months or years, so its own button is pressed
  // through this wrapper.
  const card = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // The title leads from the days to the months, and from there to the years.
    const pressTitle = () => card.current?.querySelectorAll('button')[1]?.click()
    // The title is found by position, as the second button in the card, so another button put
    // before it in the picker would be pressed instead.
    if (view) pressTitle()
    // Years lie two presses deep. The second waits for the next frame, when the months have been
    // drawn, and looks the button up anew.
    if (view === 'years') requestAnimationFrame(pressTitle)
  }, [view])
  // A date alone would be read as midnight UTC, which west of Greenwich is still the day before,
  // and on the first of a month the wrong month would open. With a time and no zone it is local,
  // and noon stays well clear of both ends of the day.
  const [month, setMonth] = useState(new Date(`${sel ?? from}T12:00`))
  // The calendars with a range start without a chosen day, but pressing one sets it there too.
  const [day, setDay] = useState(sel)
  // Chosen around the range from 10 to 22 September: one dot on its first day, one inside, two
  // before it and one after.
  const dots = new Set(['2026-09-03', '2026-09-04', '2026-09-10', '2026-09-16', '2026-09-27'])
  // Dots go only with a range, so the calendars with a single day stay plain. The chosen 6 October
  // lies shortly before the `max` of 12 October, so the month on show also has days past the
  // limit.
  const range = { from, to, dots: from ? dots : undefined }
  return (
    <div ref={card}>
      <MonthPick
        {...range}
        month={month}
        onMonth={setMonth}
        min="2019-03-10"
        max="2026-10-12"
        sel={day}
        onDay={setDay}
      />
    </div>
  )
}

/**
 * The sheet contains this component again, with a state of its own, so one layer can be opened
 * over another. It doesn't recurse without end, because the inner one is rendered only while its
 * sheet is open.
 */
function Dialogs() {
  // Holds the name of the open layer, or an empty string for none, so one set of buttons never has
  // two layers open at once.
  const [open, setOpen] = useState('')
  // The panel isn't in this list and closes by setting the state itself. A new layer that closes
  // through `back` has to be named here as well.
  const back = useNestedBack(['sheet', 'long', 'ask'].includes(open), () => setOpen(''))
  return (
    <div class={styles.chips}>
      {['sheet', 'long', 'ask', 'panel'].map((name) => (
        <button key={name} type="button" class={controls.chip} id={name} onClick={() => setOpen(name)}>
          {name}
        </button>
      ))}
      {open === 'sheet' && (
        <Sheet
          title="Кому почитаем"
          onClose={back}
          footer={
            <button type="button" class={controls.main}>
              Готово
            </button>
          }
        >
          <Switch label="Дышит вместе с голосом" on />
          <Dialogs />
        </Sheet>
      )}
      {open === 'long' && (
        <Sheet title="Что тревожит" onClose={back} tall wide blur lead="Можно не выбирать">
          {ROLES.map(([role, name]) => (
            <Switch key={name} label={name} on={role === 'pet'} />
          ))}
          <Calendar from="2026-09-10" to="2026-09-22" />
          <Buttons />
        </Sheet>
      )}
      {open === 'ask' && (
        <DeleteAsk
          title="Удалить сказку?"
          what="«Мира и кит, который пел» пропадёт с полки вместе с картинками и голосом. Вернуть её не получится."
          onKeep={back}
          onDelete={() => setOpen('')}
        />
      )}
      {open === 'panel' && (
        <Panel label="Ночь" onClose={() => setOpen('')}>
          <Choice items={['19', '20', '21', '22', '23', '0']} />
        </Panel>
      )}
    </div>
  )
}
