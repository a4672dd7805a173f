/*
 * Finds the picture for a sound's id and draws it. The search goes from the particular to the
 * general: the table of built-in sounds, then that of single shelf sounds, then the icon of the
 * category which the registry gives. The category icons are exported as well, for use without a
 * particular sound.
 */
import {
  Activity,
  AirVent,
  AudioLines,
  AudioWaveform,
  Bird,
  Car,
  CloudRain,
  Droplet,
  Droplets,
  FlameKindling,
  Flower2,
  HeartPulse,
  House,
  Leaf,
  type LucideIcon,
  Mic,
  MoonStar,
  Orbit,
  Sparkles,
  Sunrise,
  Sunset,
  TrainFront,
  Users,
  Waves,
} from 'lucide-preact'
import { SOUND_ICON_DRAWINGS as drawn } from './drawings'
import { type BuiltinSound, isBuiltinSound, type SoundCategory } from './ids'
import { getLibrarySound } from './registry'

/**
 * A full record, so a new built-in sound without an icon fails the type check.
 */
const BUILTIN_SOUND_ICONS: Record<BuiltinSound, LucideIcon> = {
  white: AudioWaveform,
  pink: AudioLines,
  brown: Activity,
  womb: HeartPulse,
  aircon: AirVent,
  vacuum: drawn.Vacuum,
  car: Car,
  train: TrainFront,
  fire: FlameKindling,
  birds: Bird,
  stream: Droplets,
  waves: Waves,
  drops: Droplet,
  rain: CloudRain,
  lullaby: MoonStar,
  twinkle: Sparkles,
}

/**
 * Borrows two icons from the table above, which therefore has to be filled first when the module
 * loads.
 */
export const SOUND_CATEGORY_ICONS: Record<SoundCategory, LucideIcon> = {
  noise: BUILTIN_SOUND_ICONS.white,
  home: House,
  nature: Leaf,
  lullaby: BUILTIN_SOUND_ICONS.lullaby,
  parents: Users,
  own: Mic,
}

/** Sounds of the shelf with a picture of their own; the others have that of their category. */
const SHELF_SOUND_ICONS: Partial<Record<string, LucideIcon>> = {
  sezsqczkpel: drawn.Dryer,
  sygfiuymzav: drawn.Dishwasher,
  sjhlnbaaomh: drawn.Hood,
  sleqrdwhkwe: drawn.WindowRain,
  szciogjxhio: drawn.Whale,
  selknqjhgca: drawn.BearBox,
  satwhcphlkn: drawn.PianoStar,
  swmldjlppon: drawn.PianoMoon,
  suueahigdls: drawn.PianoCloud,
  syxwwgcgepk: drawn.GuitarRipple,
  skqnntafpdd: drawn.Harp,
  shiwknudlva: drawn.Shush,
  sqmjdyxdtxf: drawn.WallDrill,
  ssjiuwcbucl: drawn.WallHammer,
  szgkqxrvtty: drawn.HammerDrill,
  sekafuguwan: drawn.Grinder,
  smuzxdlsear: drawn.Whisper,
  sgcbmokvvrq: drawn.SeaSun,
  skqoiadsjry: drawn.SeaBird,
  szgqskioylk: drawn.WarmWind,
  sykjtrphgjm: drawn.FloatingChords,
  sbprjfsgtyj: drawn.SparseKeys,
  snjwocouctb: drawn.DolphinOcean,
  sgkqajdclmj: drawn.DolphinLagoon,
  sabjdsfnmck: drawn.DolphinUnderwater,
  squietglowx: Sunset,
  scosmicdrmx: Orbit,
  sgentledawn: Sunrise,
  sccurqscxqg: Sunrise,
  stranquilxx: Flower2,
  shoemluywwo: BUILTIN_SOUND_ICONS.stream,
  sfrjrfhdgfl: BUILTIN_SOUND_ICONS.pink,
}

type SoundIconProps = { id: string; size?: number; strokeWidth?: number; className?: string }

/** What the sound is, for the eye alone. */
export function SoundIcon({ id, size = 20, strokeWidth = 1.8, className }: SoundIconProps) {
  // `white` ends at the first table and `squietglowx` at the second, with `Sunset`. An id that
  // neither table nor registry knows falls through to `own` and gets the microphone.
  const Icon = isBuiltinSound(id)
    ? BUILTIN_SOUND_ICONS[id]
    : (SHELF_SOUND_ICONS[id] ?? SOUND_CATEGORY_ICONS[getLibrarySound(id)?.cat ?? 'own'])
  // Hidden from screen readers, so the control around it has to carry the name.
  return <Icon size={size} strokeWidth={strokeWidth} class={className} aria-hidden="true" />
}
