/** Settings of the family's diary: each shows at once, goes out with the queue, and is undone when it is refused. */

import { useMemo } from 'preact/hooks'
import { newUuid } from '../platform/app'
import { quietly } from '../platform/jobs'
import type { Body } from '../sync/items'
import { homeChange } from '../sync/overlay'
import { apiWrite } from '../sync/writes'
import { type Auth, type Me, useAuth } from './profile'
import { type ScenePick, withScenePick } from './scene'

/** The settings to change, for a screen inside the provider. */
export function useDiarySettings() {
  const { me, patchMe } = useAuth()
  return useMemo(() => diarySettings(me, patchMe), [me, patchMe])
}

function diarySettings(shown: Me | null, patchMe: Auth['patchMe']) {
  /** Shows the fields, sends the write, and brings the old fields back unless somebody has changed them since. */
  async function change(place: Place, fields: Body, { path, body, key }: SettingWrite): Promise<void> {
    let before: Body = {}
    patchMe((me) => {
      before = fieldsOf(place.read(me), fields)
      return place.write(me, fields)
    })
    try {
      await apiWrite(path, { method: 'PATCH', body, key })
    } catch (error) {
      patchMe((me) => {
        const now = place.read(me)
        const isNewest = Object.keys(fields).every((name) => now[name] === fields[name])
        return isNewest ? place.write(me, before) : me
      })
      throw error
    }
  }

  const changeSpace = (field: string, value: unknown, path: string, body: Body) =>
    change(PROFILE, { [field]: value }, { path: `/space/${path}`, body, key: field })

  const changeHome = (display: '' | 'Wide', layout: Body) =>
    change(PROFILE, homeChange(layout, display), {
      path: display ? '/me/home-wide' : '/me/home',
      body: layout,
      key: display ? 'home-wide' : 'home',
    })

  return {
    async setFeature(key: string, on: boolean): Promise<void> {
      const stock = key === 'formulaStock' ? { id: newUuid(), at: new Date().toISOString() } : undefined
      await change(
        within('features'),
        { [key]: on },
        {
          path: '/space/features',
          body: { key, on, ...stock },
          key: ['feature', key, ...(stock ? [stock.id] : [])].join(':'),
        },
      )
      if (stock) dispatchEvent(new Event('supplies-changed'))
    },
    setDayWay: (way: string) => changeSpace('dayWay', way, 'day-way', { way }),
    setFeedFrom: (from: 'start' | 'end') => changeSpace('feedFrom', from, 'feed-from', { from }),
    setBottleMilk: (mode: string | null) => changeSpace('bottleMilk', mode, 'bottle-milk', { mode }),

    /** Silences the family's reminders, or wakes them. */
    setPause(on: boolean): Promise<void> {
      const begun = { at: new Date().toISOString(), by: shown?.user.id, byName: shown?.user.name }
      return changeSpace('pause', on ? (shown?.pause ?? begun) : null, 'pause', { on })
    },

    /** The first screen on a phone; `mine` and `preset` tell where the layout comes from. */
    setHome: (home: unknown, from: { mine?: unknown; preset?: unknown } = {}) =>
      logged('Раскладка не сохранилась:', changeHome('', { home, ...from })),
    setHomeWide: (home: unknown, from: { mine?: unknown; preset?: unknown } = {}) =>
      logged('Раскладка широкого экрана не сохранилась:', changeHome('Wide', { home, ...from })),
    /** The layouts that the app itself puts together. */
    setHomeAuto(layouts: { home?: unknown; wide?: unknown }): void {
      const fields = {
        ...('home' in layouts && { homeAuto: layouts.home }),
        ...('wide' in layouts && { homeAutoWide: layouts.wide }),
      }
      void quietly(() => change(PROFILE, fields, { path: '/me/home-auto', body: layouts, key: 'home-auto' }))
    },
    setScene(babyId: string, pick: ScenePick | null): void {
      const shown = withScenePick({}, babyId, pick)[babyId]
      const write = { path: '/me/scene', body: { babyId, pick }, key: `scene:${babyId}` }
      logged('Сцена не сохранилась:', change(within('scene'), { [babyId]: shown }, write))
    },
    setMenuOff(menuOff: string[]): void {
      const write = { path: '/me/menu-off', body: { menuOff }, key: 'menuOff' }
      logged('Меню не сохранилось:', change(PROFILE, { menuOff }, write))
    },

    patchBaby: (id: string, fields: Body): Promise<void> =>
      change(babyOf(id), fields, {
        path: `/babies/${encodeURIComponent(id)}`,
        body: fields,
        key: `baby:${id}:${Object.keys(fields).sort().join()}`,
      }),
  }
}

type SettingWrite = { path: string; body: Body; key: string }

function logged(complaint: string, change: Promise<void>): void {
  change.catch((error: unknown) => console.error(complaint, error))
}

// ---- Where in the profile a setting lives ----

type Place = { read: (me: Me) => Body; write: (me: Me, fields: Body) => Me }

/** What was never set is null: a field without a value would count as one that isn't told. */
const fieldsOf = (record: Body, wanted: Body): Body =>
  Object.fromEntries(Object.keys(wanted).map((name) => [name, record[name] ?? null]))

const PROFILE: Place = { read: (me) => ({ ...me }), write: (me, fields) => ({ ...me, ...fields }) }

const within = (name: 'features' | 'scene'): Place => ({
  read: (me) => ({ ...me[name] }),
  write: (me, fields) => ({ ...me, [name]: { ...me[name], ...fields } }),
})

const babyOf = (id: string): Place => ({
  read: (me) => ({ ...me.babies.find((baby) => baby.id === id) }),
  write: (me, fields) => ({
    ...me,
    babies: me.babies.map((baby) => (baby.id === id ? { ...baby, ...fields } : baby)),
  }),
})
