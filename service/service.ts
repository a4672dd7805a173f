import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { accountRoutes } from './account.ts'
import { Refusal } from './answers.ts'
import { castRoutes } from './cast.ts'
import { chatRoutes } from './chat.ts'
import { type Codes, createCodes } from './codes.ts'
import { colouringRoutes } from './colouring.ts'
import { developersOf } from './developers.ts'
import { diaryRoutes } from './diary/diary.ts'
import { createSpaces, type Spaces } from './diary/spaces.ts'
import { createFamilies, type Families, type Family } from './families.ts'
import { familyAppOf } from './familyApp.ts'
import { createFaults, type Faults } from './faults.ts'
import { faultsPage } from './faultsPage.ts'
import { momentVideoRoutes } from './momentVideos.ts'
import { outsidePage } from './outsidePage.ts'
import { createPhotos, type Photos, photoRoutes } from './photos.ts'
import { createPictures, type Pictures } from './pictures.ts'
import { createQrSessions, type QrSessions } from './qrSessions.ts'
import { readingRoutes } from './reading.ts'
import { beaconRoutes, nothingReceived, type Received } from './received.ts'
import { sharingRoutes } from './sharing.ts'
import { soundRoutes } from './sounds.ts'
import { storyRoutes } from './stories.ts'
import { worldRoutes } from './worlds.ts'

type ServiceOptions = {
  /** The clock, in ms. */
  now?: () => number
  /** How long it takes to write a story, or to draw a portrait or a page to colour in. */
  makingMs?: number
  /** How long the file of a video is; a few seconds of film when absent. */
  videoBytes?: number
  /** How many changes of a diary a phone hears of at once. */
  newsPage?: number
  flags?: Record<string, boolean>
  /** Told of every code that would go out by mail. */
  onMail?: (email: string, code: string) => void
}

/** What every part of the service works with. */
export type Desk = {
  now: () => number
  make: () => Promise<void>
  videoBytes: number
  flags: Record<string, boolean>
  families: Families
  spaces: Spaces
  pictures: Pictures
  photos: Photos
  faults: Faults
  received: Received
  /** Requests to relatives for their voice, by token. */
  asks: Map<string, { family: Family; member: Family['cast'][number]; isDone: boolean }>
  codes: Codes
  qrSessions: QrSessions
  /** Diaries of phones without an account, by what opens each of them. */
  backups: Map<string, { data: string; updatedAt: string }>
}

export type Service = ReturnType<typeof createService>

/**
 * A stand-in of the story service: one function from a request to its answer, over real stories.
 * Everything that families make is kept in memory; each service starts empty.
 */
export function createService(options: ServiceOptions = {}) {
  const { now = Date.now, makingMs = 0, videoBytes = 0, newsPage, flags = {}, onMail = () => {} } = options
  const desk: Desk = {
    now,
    make: () => new Promise((resolve) => setTimeout(resolve, makingMs)),
    videoBytes,
    flags,
    families: createFamilies(now),
    spaces: createSpaces(newsPage),
    pictures: createPictures(),
    photos: createPhotos(),
    faults: createFaults(),
    received: nothingReceived(),
    asks: new Map(),
    codes: createCodes(now, onMail),
    qrSessions: createQrSessions(now),
    backups: new Map(),
  }
  const routes = routesOf(desk)

  return {
    faults: desk.faults,
    received: desk.received,
    flags,
    /** The last code that was mailed to an address. */
    mailedCode: (email: string) => desk.codes.mailed().find((sent) => sent.email === email)?.code,
    familyApp: familyAppOf(desk),
    developers: developersOf(desk),
    async respond(request: Request): Promise<Response> {
      const path = new URL(request.url).pathname.replace(/^\/api/, '')
      const answer = async (heard = request) => routes.fetch(heard)
      return path.startsWith('/_') ? answer() : desk.faults.pass(request, path, answer)
    },
  }
}

/** The fixed first words of a path stand before the ids of stories. */
function routesOf(desk: Desk) {
  const routes = new Hono().basePath('/api')
  routes.use(cors(ANY_ORIGIN))
  routes.get('/_faults', (c) => faultsPage(desk.faults, c.req.url))
  const outside = outsidePage(desk)
  routes.get('/_outside', outside.show)
  routes.post('/_outside', outside.act)
  routes.route('/', beaconRoutes(desk))
  routes.route('/', accountRoutes(desk))
  routes.route('/', chatRoutes(desk))
  routes.route('/', diaryRoutes(desk))
  routes.route('/photos', photoRoutes(desk))
  routes.route('/moment-videos', momentVideoRoutes(desk))
  routes.route('/sounds', soundRoutes(desk))
  routes.route('/stories/worlds', worldRoutes(desk))
  routes.route('/stories', castRoutes(desk))
  routes.route('/stories', colouringRoutes(desk))
  routes.route('/stories', sharingRoutes(desk))
  routes.route('/stories', readingRoutes(desk))
  routes.route('/stories', storyRoutes(desk))
  routes.notFound((c) => c.json({ message: 'Not found' }, 404))
  routes.onError(async (error, c) => {
    if (!(error instanceof Refusal)) {
      console.error(error)
      return c.json({ message: 'Something went wrong' }, 500)
    }
    const message = await error.textIn(c.req.header('Accept-Language'))
    return c.json({ message, ...error.detail }, error.status)
  })
  return routes
}

const ANY_ORIGIN = {
  origin: (origin: string) => origin,
  allowMethods: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'],
  allowHeaders: [
    'Authorization',
    'Content-Type',
    'Accept-Language',
    'X-Client',
    'X-App',
    'X-Time-Zone',
    'X-Region',
    'X-Device',
    'X-Install',
    'X-Media',
    'X-Device-Key',
    'X-Ad',
    'X-App-Visible',
    'X-Merge',
    'X-Merge-End',
  ],
  exposeHeaders: ['Date'],
  maxAge: 3600,
}
