/*
 * Checks that strokes outlast late, lost and outdated answers of the class server. Each row is a
 * script of deeds that `play` carries out in order, on an `OwnStrokes` and on the lists that the
 * server keeps. Any word that is not a known deed is drawn as a stroke on slide 0.
 */
import { expect, test } from 'vitest'
import type { BoardEntry } from '#common/school/slide-board'
import { OwnStrokes } from './own-strokes'

const word = (val: string): BoardEntry => ({
  method: 'fillText',
  color: '#073b4c',
  size: 5,
  params: { val, x: 0, y: 0 },
})
const words = (entries: BoardEntry[]) =>
  entries.map(({ params }) => (params as { val: string }).val).join(' ')

/** A class server whose answers can be late: deeds of the page and of the network, one after another. */
function play(deeds: string) {
  const own = new OwnStrokes()
  let kept = { 0: [word('old')] } as Record<number, BoardEntry[]>
  const late: (typeof kept)[] = []
  for (const deed of deeds.split(' ')) {
    if (deed === 'ask') {
      own.ask()
      // The answer holds what the server had when it was asked. It is a copy because `answer`
      // writes into the lists it gets.
      late.push({ ...kept })
    } else if (deed === 'answer') own.answer(late.shift()!)
    else if (deed === 'leave')
      for (const [slide, entries] of own.takeUnsent()) kept = { ...kept, [slide]: entries }
    else if (deed === 'lost') {
      // The newest message has not arrived, nor will any answer.
      kept = { 0: [word('old')] }
      // Emptied together with the counts that `lose` sets to zero, or a later answer would belong
      // to a forgotten question.
      late.length = 0
      own.lose()
    } else if (deed === 'patience') own.stopWaiting()
    else if (deed === 'skip') late.shift()
    else if (deed === 'server') kept = { 0: [word('server')] }
    else own.change(0, [...own.of(0), word(deed)])
  }
  return [words(own.of(0)), words(kept[0]!)]
}

// In "ask answer ask a leave answer" the second question is older than the stroke. Its answer
// holds only "old" and is passed over, so "old a" stays.
test.each([
  ['the earlier strokes come', 'ask answer', 'old', 'old'],
  ['drawn before they came', 'ask a leave answer leave', 'old a', 'old a'],
  ['no answer for long, then a late one', 'ask a patience leave b leave answer leave', 'old a b', 'old a b'],
  ['the first question stays without an answer', 'ask a patience leave skip ask answer leave', 'a', 'a'],
  ['an answer that is older than the stroke', 'ask answer ask a leave answer', 'old a', 'old a'],
  ['a stroke that has not left yet', 'ask answer ask a answer leave', 'old a', 'old a'],
  ['a newer answer counts', 'ask answer a leave server ask answer', 'server', 'server'],
  ['an older and a newer answer', 'ask answer ask a leave ask answer answer', 'old a', 'old a'],
  ['lost on the way', 'ask answer ask a leave lost b leave ask answer', 'old a b', 'old a b'],
])('%s', (_, deeds, here, there) => {
  expect(play(deeds)).toEqual([here, there])
})
