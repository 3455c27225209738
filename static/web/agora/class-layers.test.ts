// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { layerStates, programsEnd, reachesWorkspace } from '../class-window/layers/layer'
import { classLayers } from './class-layers'
import { openClassPage } from './class-owners'
import OpenQuestion from './questions/OpenQuestion.vue'
import type { ClassOwners } from './use-class'

type Change = (owners: ClassOwners) => void

const film: Change = ({ film }) => (film.isOpen = true)
/**
 * The question opens over a film that is already open, so the film counts as reachable wherever
 * the question does not hold it.
 */
const question =
  (type: string): Change =>
  owners => {
    film(owners)
    owners.questions.ask({ id: 7, type })
  }
/**
 * Two layers called question are then open, OpenQuestion and TaskButtons, which is why the word
 * appears twice in the expected text.
 */
const task: Change = owners => {
  question('FREESTYLE')(owners)
  owners.work.startTask()
}

/** What a student does, and what can be reached meanwhile. */
const situations: Record<string, [change: Change, reachable: string]> = {
  'a film plays': [film, 'workspace film'],
  'a question is open': [question('DANXUAN'), 'film question'],
  'an opinion is explained': [
    owners => {
      question('ZHUGUANDANXUAN')(owners)
      owners.questions.explain('/film.mp4')
    },
    'film',
  ],
  'a practice is open': [question('DONGSHOU'), 'workspace film question'],
  'the reward shows': [
    owners => {
      film(owners)
      owners.people.stars.reward = 1
    },
    '',
  ],
  'a task is open': [task, 'film question question'],
  'a task is put aside': [
    owners => {
      task(owners)
      owners.work.hideTask()
    },
    'workspace film question question',
  ],
}
/**
 * Each opens a layer that holds everything below it. All but the invitation also end a running
 * program.
 */
const interruptions: Record<string, Change> = {
  'the shared screen': ({ media }) => (media.teacher.sharesScreen = true),
  slides: ({ whiteboard }) => (whiteboard.isOpen = true),
  'the round table': ({ steering }) => (steering.atTable = true),
  'a rest': ({ room }) => (room.rest.left = 60),
  'the device check': ({ deviceCheck }) => deviceCheck.again(),
  'an invitation': ({ people }) => (people.table.invites = true),
  'the end of the class': ({ connection }) => (connection.inClass = false),
}

/** Who waits for those above, and is not held. */
function reachable(...changes: Change[]): string {
  // The rows of classLayers read their state through useClass, so the owners must be opened anew
  // before the changes are made and the states computed.
  const owners = openClassPage()
  // While the work is covered, the loading animation is the topmost layer and holds all the
  // others.
  owners.work.uncover()
  for (const change of changes) change(owners)
  const states = layerStates(classLayers, undefined, false)
  // Only layers with a name in "is" are counted, and one without "shows" is taken as shown. The
  // states have the same order as classLayers, so the index joins the two.
  return classLayers
    .flatMap(({ is, shows }, index) =>
      is && (shows?.(undefined) ?? true) && !states[index]!.held ? [is] : [],
    )
    .join(' ')
}

test.each(Object.entries(situations))('while %s, whatever covers the page holds it', (_, [change, free]) => {
  expect(reachable(change)).toBe(free)
  // Every situation is combined with every interruption on fresh owners. The name is compared
  // along with the result so that a failure tells which pair it was.
  for (const [name, interruption] of Object.entries(interruptions))
    expect([name, reachable(change, interruption)]).toEqual([name, ''])
})

test('beside the lesson’s film there is the chat, also when the IDE has a dialog open', () => {
  const { film, work } = openClassPage()
  work.uncover()
  film.isOpen = true
  const reaches = [false, true].map(shown => {
    // This is what the film's row answers in liesInFront; once the film lies in front, the
    // workspace is no longer reached.
    film.isShown = shown
    return reachesWorkspace(classLayers, undefined)
  })
  expect(reaches).toEqual([true, false])
})

test('the clock of a practice makes way for the IDE, which the student works in, and no other question does', () => {
  const hides = (type: string) => {
    question(type)(openClassPage())
    // Three rows are called question, so the row is found by its component.
    const open = classLayers.findIndex(({ component }) => component === OpenQuestion)
    return layerStates(classLayers, undefined, true)[open]!.hidden
  }
  // The row makes way only if isPractice holds, which is true of DONGSHOU alone among these three.
  expect(['DONGSHOU', 'DANXUAN', 'FREESTYLE'].map(hides)).toEqual([true, false, false])
})

test('a program ends when something comes below which nobody could stop it, and for nothing else', () => {
  // The work stays as it is here, without uncover, since the row of the loading animation has no
  // endsProgram.
  const ends = (change: Change) => {
    change(openClassPage())
    return programsEnd(classLayers, undefined)
  }
  const ending = Object.entries(interruptions).filter(([, change]) => ends(change))
  // The invitation holds everything too, but its row lacks endsProgram: holding a layer is not
  // enough to end a program.
  expect(Object.keys(interruptions).filter(name => !ending.some(([found]) => found === name))).toEqual([
    'an invitation',
  ])
  for (const [name, [change]] of Object.entries(situations))
    expect([name, ends(change)]).toEqual([name, false])
})
