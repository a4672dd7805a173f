/** The three moons of the rating: the more the tale shone, the fuller the moon. */

import styles from './MoonFace.module.css'

const FACES = {
  1: (
    <>
      <path
        class={styles.night}
        d="M40.4 3.2c20.9-.3 36.6 15.7 36.4 36.9-.2 20.6-16 36.8-37 36.7C19 76.7 3.1 60.6 3.2 39.7 3.3 19.2 19.6 3.5 40.4 3.2z"
      />
      <path
        class={styles.moon}
        d="M48 4.1C65 7.6 76.9 22 76.8 40.1 76.6 58.4 64.8 72.8 47.6 76c11-8.4 16.6-20.6 16.6-35.6C64.2 25.2 59 12.6 48 4.1z"
      />
      <g class={styles.byNight}>
        <path d="M14.6 36.2c1.7-2.3 3.8-3.4 6.6-3.4M52 36.2c-1.7-2.3-3.8-3.4-6.6-3.4M27.8 57.2c3-2.8 7.6-2.8 10.6 0" />
        <path class={styles.eyes} d="M20.4 43v.8M46.2 43v.8" />
      </g>
    </>
  ),
  2: (
    <>
      <path
        class={styles.night}
        d="M40.4 3.2c20.9-.3 36.6 15.7 36.4 36.9-.2 20.6-16 36.8-37 36.7C19 76.7 3.1 60.6 3.2 39.7 3.3 19.2 19.6 3.5 40.4 3.2z"
      />
      <path
        class={styles.moon}
        d="M40.4 3.2c20.9-.3 36.6 15.7 36.4 36.9-.2 20.6-16 36.8-37 36.7C27 67.4 20.4 54.8 20.4 40c0-14.6 7-27.2 20-36.8z"
      />
      <g class={styles.byLight}>
        <path d="M42.6 56c3.2 1.7 7.2 1.7 10.4 0" />
        <path class={styles.eyes} d="M34.6 43v.8M61 43v.8" />
      </g>
    </>
  ),
  3: (
    <>
      <path
        class={styles.moon}
        d="M40.4 3.2c20.9-.3 36.6 15.7 36.4 36.9-.2 20.6-16 36.8-37 36.7C19 76.7 3.1 60.6 3.2 39.7 3.3 19.2 19.6 3.5 40.4 3.2z"
      />
      <g class={styles.cheeks}>
        <ellipse cx="17.4" cy="52" rx="6" ry="4.4" />
        <ellipse cx="62.6" cy="52" rx="6" ry="4.4" />
      </g>
      <g class={styles.byLight}>
        <path d="M20.4 42.4c2.2 3.2 7.4 3.2 9.6 0M50 42.4c2.2 3.2 7.4 3.2 9.6 0M32.8 54.2c3.4 4.6 11 4.6 14.4 0" />
      </g>
    </>
  ),
}

export const MoonFace = ({ score }: { score: 1 | 2 | 3 }) => (
  <svg class={styles.face} viewBox="0 0 80 80" aria-hidden="true">
    {FACES[score]}
  </svg>
)
