/*
 * Holds the table of ready-made voices and answers two questions about it: whether an id belongs
 * to it, and which of its voices a hero of a given role starts with. The second goes in two steps,
 * from the hero's role to a kind of voice by `ROLE_VOICES`, and from that kind to the first voice
 * in the table that has it. The order of the table therefore matters for more than display. Ids
 * are typed from the keys of the table, so an entry added there is known to both functions at
 * once.
 */
import type { CastMember } from '../../../../shared/stories/records'

/**
 * The kinds of voice, which aren't the roles of heroes: `sister` and `toy` are missing here and
 * reach a kind through `ROLE_VOICES`.
 */
type VoiceRole =
  'narrator' | 'grandma' | 'grandpa' | 'mom' | 'dad' | 'girl' | 'boy' | 'small-animal' | 'big-animal'

type PresetVoice = {
  /**
   * Several voices may share a kind, as `narrator-f` and `narrator-m` do; a search by kind then
   * finds the one that stands first.
   */
  role: VoiceRole
  /** The direction a voice is made after. */
  about: string
  /** What it says in its sample. */
  text: string
}

/** The ready-made voices, in the order in which they are offered. */
export const STORY_VOICES = {
  'narrator-f': {
    role: 'narrator',
    about:
      'A woman storyteller of about 35 with a warm, low, slightly breathy voice, who reads at a calm bedtime pace and leaves room after every sentence.',
    text: 'За окном стемнело, и река стала тихой. Над камышом поднялась луна, круглая, как блюдце. Ёжик поправил своё одеяло из листьев и прислушался. Где-то далеко ухнула сова. И больше в лесу никто не шумел: все укладывались спать.',
  },
  'narrator-m': {
    role: 'narrator',
    about:
      'A man storyteller of about 40 with a soft, deep, even voice, who reads at a calm bedtime pace and never raises it.',
    text: 'Жил у старой мельницы маленький фонарщик. Каждый вечер он обходил берег и зажигал огоньки, один за другим. Последний огонёк горел у самой воды. Фонарщик садился рядом, пил тёплый чай и ждал. Скоро приплывут утки, им нужно светить до дома.',
  },
  grandma: {
    role: 'grandma',
    about:
      'A grandmother of about 70 with a kind, slightly cracked voice, who speaks slowly and smiles while she speaks.',
    text: 'Иди-ка сюда, мой хороший, садись поближе к печке. Я тебе носки связала, тёплые, с полосками. Слышишь, как дождик по крыше стучит? Это он нам колыбельную поёт. Вот допьём молоко, и расскажу, как твоя мама была маленькой.',
  },
  grandpa: {
    role: 'grandpa',
    about:
      'A grandfather of about 72 with a husky, unhurried voice, who speaks with long pauses and a hidden laugh.',
    text: 'Ну что, рыбак, сматываем удочки? Солнце уже за холм ушло. Рыба тоже спать хочет, не будем ей мешать. Давай руку, тут тропинка скользкая. А дома бабушка пирог достала, я отсюда чую: с яблоками.',
  },
  mom: {
    role: 'mom',
    about:
      'A young mother of about 30 with a light, tender voice, who speaks quietly, close to the ear, and without hurry.',
    text: 'Давай поправлю тебе подушку. Вот так, теперь мягко. Мишка уже закрыл глаза, и зайка тоже. Завтра мы пойдём к пруду и возьмём с собой хлеб для уток. А сейчас я посижу рядом, пока ты не уснёшь. Спокойной ночи, солнышко.',
  },
  dad: {
    role: 'dad',
    about:
      'A young father of about 33 with a clear, steady, friendly voice, who speaks calmly and a little playfully.',
    text: 'Так, капитан, корабль идёт в гавань. Паруса убрали? Зубы почистили? Отлично. Тогда забирайся в каюту, я накрою тебя звёздным одеялом. Если ночью будет качать, зови: я в соседней комнате, и у меня есть фонарик.',
  },
  girl: {
    role: 'girl',
    about:
      'A girl of about five with a bright, clear voice, who speaks eagerly and draws out the words she likes.',
    text: 'Смотри, я построила домик из подушек! Тут живёт моя кукла, а тут будет спать котёнок. Только тихо, он уже зевает. Я ему спою песенку, которую сама придумала. Она короткая: спи, усатый, спи, полосатый. Вот, уснул!',
  },
  boy: {
    role: 'boy',
    about:
      'A boy of about five with a lively, slightly husky voice, who speaks in short bursts and is amazed by everything.',
    text: 'А я сегодня видел настоящего жука! Он был зелёный и блестел. Я ему показал дорогу к траве, а то он заблудился. Как ты думаешь, он уже дома? Наверное, рассказывает маме-жучихе про меня. Я бы тоже рассказал.',
  },
  'small-animal': {
    role: 'small-animal',
    about:
      'A small forest animal with a high, soft, slightly squeaky voice, who speaks quickly and shyly and catches its breath between sentences.',
    text: 'Ой, кто это тут шуршит? А, это просто листик! Я нёс орешек в норку и чуть-чуть испугался. Можно я посижу рядом с тобой, а то лапки замёрзли? Хочешь половинку орешка? Он сладкий, я берёг его на вечер.',
  },
  'big-animal': {
    role: 'big-animal',
    about:
      'A big, good-natured animal with a very low, slow, rumbling voice, who thinks before every sentence and yawns a little.',
    text: 'У-у-ух, какой длинный был день. Я прошёл весь лес и ни на кого не наступил. Пора и мне в берлогу. Там мох мягкий, и пахнет малиной. Ложись, малыш, у моего бока тепло. Я буду дышать тихо-тихо, чтобы тебя не разбудить.',
  },
} as const satisfies Record<string, PresetVoice>

/**
 * `as const satisfies` keeps the literal keys while it checks the entries, so this is a union of
 * the exact ids and not just `string`.
 */
type PresetVoiceId = keyof typeof STORY_VOICES

/** Which kind of voice each hero of the family has. */
const ROLE_VOICES: Record<string, VoiceRole> = {
  girl: 'girl',
  sister: 'girl',
  boy: 'boy',
  brother: 'boy',
  mom: 'mom',
  dad: 'dad',
  grandma: 'grandma',
  grandpa: 'grandpa',
  pet: 'small-animal',
  toy: 'small-animal',
}

/**
 * Looks at own keys only: with `in`, a string such as `constructor` would pass as a voice, because
 * every plain object inherits it. A true answer also narrows the type, which lets callers index
 * the table.
 */
export const isPresetVoice = (voice: string): voice is PresetVoiceId => Object.hasOwn(STORY_VOICES, voice)

/** The voice that a hero of this role speaks with until the family chooses another. */
export function defaultVoiceOf(role: CastMember['role']): PresetVoiceId | undefined {
  // A hero without a role gets no default, and the caller has to cope with `undefined`.
  if (!role) return undefined
  // `other` has no entry in `ROLE_VOICES`, so without this line it would end with no voice. A
  // search for the kind `narrator` wouldn't give the same result either, since `narrator-f` comes
  // first.
  if (role === 'other') return 'narrator-m'
  // The own-key check keeps inherited names out here too: `constructor` would otherwise yield a
  // function instead of a kind.
  const voice = Object.hasOwn(ROLE_VOICES, role) ? ROLE_VOICES[role] : undefined
  // `Object.keys` gives plain strings, and the filter is there to turn them back into ids for the
  // type checker. For `sister` the kind is `girl`, and the first match is the voice `girl`. For an
  // unknown role such as `dragon` the kind is `undefined`, which no entry has, so nothing is
  // found.
  return Object.keys(STORY_VOICES)
    .filter(isPresetVoice)
    .find((id) => STORY_VOICES[id].role === voice)
}
