/** How somebody who reads in a browser gets the app. */

import { APP_STORE_LINKS, DOWNLOAD_PAGE } from '../../../../shared/site/site'

const IOS = /iPhone|iPad|iPod/
/** Browsers on an iPhone that aren't its own, and apps that show pages themselves. */
const OTHER_IOS_BROWSERS =
  /CriOS|FxiOS|EdgiOS|OPiOS|FBAN|FBAV|Instagram|Telegram|WhatsApp|Line\/|MicroMessenger/

export function installLink({ userAgent }: { userAgent: string } = navigator): string {
  const store = IOS.test(userAgent) ? 'appStore' : /Android/.test(userAgent) ? 'play' : undefined
  return (store && APP_STORE_LINKS[store]) || DOWNLOAD_PAGE
}

/** Safari on an iPhone offers the app by itself. */
export function isIosSafari(browser: { userAgent: string; standalone?: boolean } = navigator): boolean {
  const { userAgent, standalone } = browser
  return IOS.test(userAgent) && !standalone && /Safari/.test(userAgent) && !OTHER_IOS_BROWSERS.test(userAgent)
}
