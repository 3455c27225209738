// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type JoinAnswer, type ScratchSwitch, SnapshotStatus } from '#common/school/class-socket'
import type { SentEvent } from '#ide/gui/mirror/capture'
import type { IdeHandle } from '../../class-window/ide-adapter'
import type { ClassSocket } from '../connection/class-socket'
import { IdeSocket } from './ide-socket'

const { snapshot, synsnapshot } = SnapshotStatus
const none = SnapshotStatus.default

let channel: IdeSocket
/** What leaves the page, and what happens in it, in this order. */
let told: string[]
/**
 * Undefined while nothing is being captured; a change made then goes nowhere.
 */
let capture: ((event: SentEvent) => void) | undefined
let openProject: (project: { projectUrl: string } | { projectData: Blob }) => void
/** The class server's answers to the next changes; then it takes all. */
let answers: ('refuses' | Promise<void>)[]
const handlers = new Map<string, (payload: never, answer: (reply: object) => void) => void>()

/**
 * Its bytes are the text itself, so that the log shows which project has left.
 */
const file = (text: string) => ({ arrayBuffer: async () => text }) as unknown as Blob
/**
 * With n the change is sent without waiting for an acknowledgement, and so takes none of the
 * prepared answers.
 */
const change = (eventType: string, n?: 1) => capture?.({ eventType, data: 0, ...(n && { n }) })
const switchTo = (status: SnapshotStatus, more: Partial<ScratchSwitch> = {}) =>
  handlers.get('SS')!({ status, ...more } as never, reply => told.push(`answer ${JSON.stringify(reply)}`))
const later = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal(
    'Blob',
    class {
      /**
       * The bytes are read through a new Blob around the file; this one hands on those of its
       * first part, which keeps the text readable.
       */
      constructor(readonly parts: Blob[]) {}
      arrayBuffer = () => this.parts[0]!.arrayBuffer()
    },
  )
  told = []
  answers = []
  capture = undefined
  const ide = {
    getProjectData: vi.fn(async () => file('own')),
    setCaptureInterval: (time: number) => told.push(`interval ${time}`),
    startCapture: (take: typeof capture) => {
      capture = take
    },
    stopCapture: () => {
      capture = undefined
    },
    synCaptureEvent: ({ eventType }: SentEvent) => told.push(`repeats ${eventType}`),
    addListener: (_name: string, listener: typeof openProject) => {
      openProject = listener
    },
    // The address is noted before the failure, so a broken project appears in the log ahead of the
    // return to the own one.
    showTeachers: async (url: string) => {
      told.push(`shows ${url}`)
      if (url === 'broken') throw new Error(url)
    },
    showOriginal: async () => void told.push('shows own'),
    // If joinInit asked this although the teacher's project is already known to be open, the
    // change after that case would not be repeated.
    showsTeachers: async () => false,
  }
  const socket = {
    status: true,
    on: (event: string, handler: never) => handlers.set(event, handler),
    async emit(
      event: string,
      { data, version }: { data: SentEvent | string; version?: number },
      ack: boolean,
    ) {
      told.push(typeof data === 'string' ? `${event} ${data}` : `${event} ${data.eventType} ${version}`)
      // Without an acknowledgement nothing can be refused, and the answer stays for the next
      // change that wants one.
      if (!ack) return
      const answer = answers.shift()
      if (answer === 'refuses') throw { code: 1 }
      await answer
    },
  }
  channel = new IdeSocket({ ide: ide as unknown as IdeHandle }, socket as unknown as ClassSocket)
  channel.init()
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('changes leave in order, each try with a version of its own, and a new switch drops what waits', async () => {
  // 5 is the rate it starts with, so no new interval is set; the later switch to 10 sets 1000 / 10
  // = 100 milliseconds.
  switchTo(snapshot, { fps: 5 })
  await later()
  expect(told.splice(0)).toEqual(['shows own', 'answer {"data":"own","redio":{"w":0,"h":0}}'])
  answers = ['refuses', 'refuses']
  for (const name of ['a', 'b']) change(name)
  change('c', 1)
  // Two refusals cost two pauses of a second. Until the third try succeeds b and c wait, and the
  // versions count tries: a takes 0 to 2, b 3 and c 4.
  await later(5000)
  expect(told.splice(0)).toEqual(['SC a 0', 'SC a 1', 'SC a 2', 'SC b 3', 'SC c 4'])

  // This answer never comes, so the old queue hangs at its first entry. The switch puts a new
  // queue in its place, which does not wait for the old one; the change behind that entry never
  // leaves, and the versions go on at 6.
  answers = [new Promise(() => {})]
  change('old')
  change('older')
  switchTo(snapshot, { fps: 10 })
  await later()
  change('new')
  await later(20_000)
  expect(told).toEqual([
    'SC old 5',
    'interval 100',
    'shows own',
    'answer {"data":"own","redio":{"w":0,"h":0}}',
    'SC new 6',
  ])
})

test('what changes while a project is on its way follows it, and what was before is dropped', async () => {
  let send = (_file: Blob) => {}
  // The project stays unread until the test calls send. Capturing has begun by then, so the early
  // change lines up behind the project.
  vi.mocked(channel.ide!.getProjectData).mockReturnValueOnce(new Promise(done => (send = done)))
  switchTo(snapshot)
  await later()
  change('early')
  await later()
  expect(told.splice(0)).toEqual(['shows own'])
  send(file('first'))
  await later()
  expect(told.splice(0)).toEqual(['answer {"data":"first","redio":{"w":0,"h":0}}', 'SC early 0'])

  // The refused change would be tried again after a second, but the new project replaces its queue
  // first. That is why version 2 belongs to a change of the new project.
  answers = ['refuses']
  change('of the old one')
  await later()
  // The reply holds the first four letters of the address, so a fetched project shows up as blob.
  // The one of another origin appears with its full address, since it is not fetched.
  vi.stubGlobal('fetch', async (url: string) => file(url.slice(0, 4)))
  openProject({ projectUrl: `blob:${location.origin}/1` })
  change('of the new one')
  await later(2000)
  openProject({ projectUrl: 'http://files/a.sb3' })
  // It replaces the queue while the project before it is already under way. An entry that has
  // begun still sends, so both arrive.
  openProject({ projectData: file('bytes') })
  await later()
  expect(told).toEqual([
    'SC of the old one 1',
    'SSC blob',
    'SC of the new one 2',
    'SSC http://files/a.sb3',
    'SSC bytes',
  ])
})

test('the own project is back whenever the teacher’s is not there', async () => {
  // The cases build on each other, each starting from the status that the one before has left.
  // From one shared project to the next the own one does not come back in between, and joining
  // again during a share changes nothing. A broken project gets no answer.
  const cases: [does: () => void, happens: string[], status: SnapshotStatus][] = [
    [() => switchTo(synsnapshot, { projectUrl: 'a' }), ['shows a', 'answer {"code":0}'], synsnapshot],
    [() => switchTo(synsnapshot, { projectUrl: 'b' }), ['shows b', 'answer {"code":0}'], synsnapshot],
    [() => channel.joinInit({ scratch: { status: synsnapshot } }), [], synsnapshot],
    [() => switchTo(none), ['shows own'], none],
    [() => switchTo(synsnapshot, { projectUrl: 'broken' }), ['shows broken', 'shows own'], none],
    [() => switchTo(synsnapshot, { projectUrl: 'a' }), ['shows a', 'answer {"code":0}'], synsnapshot],
    [() => channel.joinInit({} as JoinAnswer), ['shows own'], none],
    [() => switchTo(synsnapshot, { projectUrl: 'a' }), ['shows a', 'answer {"code":0}'], synsnapshot],
    [() => void channel.destroy(), ['shows own'], none],
  ]
  const repeated = vi.fn()
  for (const [does, happens, status] of cases) {
    does()
    await later()
    expect(told.splice(0)).toEqual(happens)
    expect(channel.scratchInfo.status).toBe(status)
    // A change from the teacher is repeated only during a share, but is acknowledged in every
    // case, as it has no n.
    handlers.get('SC')!({ data: { eventType: 'x', data: 0 } } as never, repeated)
    await later()
    expect(told.splice(0)).toEqual(status === synsnapshot ? ['repeats x'] : [])
  }
  expect(repeated).toHaveBeenCalledTimes(cases.length)
})
