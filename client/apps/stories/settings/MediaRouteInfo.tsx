/*
 * Shows a small block of facts for support: the build, and the host that pictures come from. The
 * version details come in as props, while the route comes from useMediaHost and may arrive later,
 * so the block first says that it is waiting. Its texts stand here in Russian and English, outside
 * the catalogue.
 */
import { useEffect, useRef } from 'preact/hooks'
import { appVersion } from '../../../core/platform/app'
import { hostNameOf } from '../../../core/request/hosts'
import { currentLang } from '../../../core/text/catalogue'
import { useMediaHost } from '../media/cdn'
import type { VersionDetails } from './props'
import styles from './VersionFooter.module.css'

/** Only whoever helps a family looks here, in one of two languages. */
const TEXTS = {
  ru: {
    route: 'Маршрут медиа библиотеки',
    build: 'Сборка',
    direct: 'Напрямую с сервера',
    waiting: 'Ждём данные библиотеки',
    confirmed: 'Обложка с этого источника загружена',
    unconfirmed: 'Загрузка обложки с этого источника ещё не подтверждена',
  },
  en: {
    route: 'Library media route',
    build: 'Build',
    direct: 'Direct from the server',
    waiting: 'Waiting for library data',
    confirmed: 'A cover loaded from this source',
    unconfirmed: 'No cover load confirmed from this source yet',
  },
}

/** Which build this is, and where its pictures come from. */
export function MediaRouteInfo({ version, build, channel }: VersionDetails) {
  const media = useMediaHost()
  const block = useRef<HTMLDListElement>(null)
  // Runs once on mount and scrolls only as far as needed, since the block may open below the
  // visible part of the sheet.
  useEffect(() => block.current?.scrollIntoView({ block: 'nearest' }), [])
  // Any language other than Russian gets English; the lang attribute follows the texts, not the
  // app.
  const isRussian = currentLang === 'ru'
  const texts = isRussian ? TEXTS.ru : TEXTS.en
  // Missing parts are filtered out before joining. Version 2.4 with build 57, appVersion() 'dev'
  // and channel 'web' reads "v2.4 · #57 · dev · web"; without a build it is "v2.4 · dev · web".
  const parts = [`v${version}`, build && `#${build}`, appVersion(), channel]
  return (
    <dl ref={block} class={styles.route} lang={isRussian ? 'ru' : 'en'}>
      <dt>{texts.build}</dt>
      <dd>{parts.filter(Boolean).join(' · ')}</dd>
      <dt>{texts.route}</dt>
      <dd>{media ? hostNameOf(media.base ?? '') || texts.direct : texts.waiting}</dd>
      {media && <dd>{media.confirmed ? texts.confirmed : texts.unconfirmed}</dd>}
    </dl>
  )
}
