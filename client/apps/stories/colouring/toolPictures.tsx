/** The four tools as they lie in the tray; tip or body wear the current colour, `--c`. */

import type { ComponentChildren } from 'preact'
import type { Tool } from './hand'

/**
 * Draws four tools as fragments of bare SVG shapes, looked up by tool. A fragment brings no `svg`
 * of its own, so whoever shows one must put it inside an `svg` whose view box fits shapes that
 * start near the top left corner and reach down to about y = 86. Later shapes lie over earlier
 * ones: the pale and dark strips with an `opacity` come after the body they shade, and let
 * whatever colour is below show through. `--c` must be set on an ancestor; it reaches the paint
 * and its drips, the pencil's wood and lead, and the marker's tip and band, while the eraser
 * doesn't use it.
 */
export const TOOL_PICTURES: Record<Tool, ComponentChildren> = {
  fill: (
    <>
      <path
        d="M6.5 25C8 5 36 5 37.5 25"
        fill="none"
        stroke="#a295ab"
        stroke-width="2.8"
        stroke-linecap="round"
      />
      <path d="M3 25h38l-3 48c-.3 5-4 8-9 8H15c-5 0-8.7-3-9-8z" fill="#efe0cf" />
      <path d="M31 26h10l-3 47c-.3 5-4 8-9 8h-5c5-2 6.5-6 7-55z" fill="#62567a" opacity=".16" />
      <ellipse cx="22" cy="25.5" rx="19" ry="6" fill="var(--c)" />
      <path
        d="M3.3 26c.3 9 1.2 17 4.4 17s3-6.5 3.7-10.5 4.3-3.5 4.8 1.5.4 11 3.6 11 3-8 3.7-12.5S30 30 35 29.5c4-.5 5.5-1.5 6-4z"
        fill="var(--c)"
      />
      <path
        d="M8.5 24.5c4-2.6 10-3.4 16-3.3"
        fill="none"
        stroke="#fff"
        stroke-width="2"
        stroke-linecap="round"
        opacity=".45"
      />
    </>
  ),
  pencil: (
    <>
      <path d="M10.5 30h23v56h-23z" fill="var(--c)" />
      <path d="M10.5 30h7v56h-7z" fill="#fff" opacity=".28" />
      <path d="M27 30h6.5v56H27z" fill="#2a1834" opacity=".2" />
      <path
        d="M22 2.5c1 0 1.7.6 2.2 1.7L33.5 30c-1.5 2.6-4.7 2.6-6.4.2-2 3-8 3-10.2 0-1.7 2.4-4.9 2.4-6.4-.2L19.8 4.2c.5-1.1 1.2-1.7 2.2-1.7z"
        fill="#f3dccb"
      />
      <path
        d="M22 2.5c1 0 1.7.6 2.2 1.7l3 8.3c-3 1.6-7.4 1.6-10.4 0l3-8.3c.5-1.1 1.2-1.7 2.2-1.7z"
        fill="var(--c)"
      />
    </>
  ),
  marker: (
    <>
      <path d="M16.5 21l1.8-14.5c.5-4.2 6.9-4.2 7.4 0L27.5 21z" fill="var(--c)" />
      <path d="M13.5 19.5h17l2.5 13H11z" fill="#62567a" />
      <path d="M8.5 34.5c0-2 1.2-3.2 3.2-3.2h20.6c2 0 3.2 1.2 3.2 3.2V86h-27z" fill="#efe0cf" />
      <path d="M8.5 42h27v11h-27z" fill="var(--c)" />
      <path d="M29 31.3h3.3c2 0 3.2 1.2 3.2 3.2V86H29z" fill="#2a1834" opacity=".14" />
      <path d="M12.5 37v48" stroke="#fff" stroke-width="2.6" stroke-linecap="round" opacity=".5" />
    </>
  ),
  eraser: (
    <>
      <path d="M6.5 20.5c-.4-7 3.5-11 10-11.3l10.5-.4c6.5-.2 10.6 3.5 10.8 10.2L38.3 40H7z" fill="#f3ab8a" />
      <path
        d="M12 19c.3-3 2-4.7 5-5"
        fill="none"
        stroke="#fff"
        stroke-width="2.6"
        stroke-linecap="round"
        opacity=".55"
      />
      <path d="M5 37c0-1.5 1-2.5 2.5-2.5h29.3c1.5 0 2.5 1 2.5 2.5v49H5z" fill="#b9a6e6" />
      <path d="M5 45h34.3M5 51h34.3" stroke="#fffaf0" stroke-width="2.4" opacity=".75" />
      <path d="M32 34.5h4.8c1.5 0 2.5 1 2.5 2.5v49H32z" fill="#2a1834" opacity=".14" />
    </>
  ),
}
