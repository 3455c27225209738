/*
 * Holds four calculating programs, each written twice: as block scripts for the cat of a small
 * project, and as a plain loop that makes the same conversions. Every exported function puts its
 * scripts, keeps the id of the one that starts the work, and gives `measure` a run of the blocks,
 * a run of the baseline and a check that their results agree. The blocks' variables are on the
 * stage, the baseline's in local `Variable` objects and arrays. Since rounds are repeated, each
 * run has to start from fresh values.
 */
import { compare, isEqual, toListIndex, toNumber, toText } from '#ide/vm/engine/values'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { type Scalar, Variable } from '#ide/vm/variable'
import {
  add,
  calculate,
  call,
  change,
  custom,
  empty,
  is,
  item,
  lengthOf,
  parameter,
  put,
  read,
  repeat,
  replace,
  runToEnd,
  set,
  until,
  when,
} from './blocks'
import { measure } from './measure'

const turns = 1_000_000
const sieveSize = 100_000
/**
 * The blank at the end matters: a word is counted only when a blank follows it, so without it the
 * last word would run into the next sentence.
 */
const letters =
  'The quick brown fox jumps over the lazy dog while the other dog sleeps near the old fox den '.repeat(200)
const sortedCount = 7000

/** A sprite, and a stage with these variables and lists. */
function project(variables: string[], lists: string[] = []) {
  const { runtime, stage, cat } = smallProject()
  for (const id of variables) stage.createVariable(id, id, '')
  for (const id of lists) stage.createVariable(id, id, 'list')
  // Looks the variable up at each call, so a check sees what the latest run has left.
  return { runtime, cat, value: (id: string) => stage.variables[id]!.value }
}

/** The baselines keep their results in variables too. */
const scalar = () => new Variable('', '', '')

function itemAt(items: Scalar[], index: unknown): Scalar {
  // Places count from one, so place 2 is `items[1]`. An index that gives no number reads as an
  // empty text.
  const place = toListIndex(index, items.length)
  return typeof place === 'number' ? items[place - 1]! : ''
}

function replaceAt(items: Scalar[], index: unknown, value: Scalar): void {
  // An index that gives no number leaves the list as it was.
  const place = toListIndex(index, items.length)
  if (typeof place === 'number') items[place - 1] = value
}

export function arithmetic() {
  const { runtime, cat, value } = project(['i', 'a'])
  const work = custom('work')
  // Each turn halves `a` and adds the new `i`, so the first turns give 1, 2.5 and 4.25.
  put(
    cat,
    work.define(
      set('a', '0'),
      set('i', '0'),
      repeat(turns, change('i', 1), set('a', calculate(calculate(read('a'), '*', 0.5), '+', read('i')))),
    ),
  )
  const top = put(cat, [work.call()])
  const [a, i] = [scalar(), scalar()]
  const byHand = () => {
    a.value = '0'
    i.value = '0'
    for (let left = Math.round(toNumber(turns)); left >= 1; left--) {
      i.value = toNumber(i.value) + toNumber(1)
      a.value = toNumber(toNumber(a.value) * toNumber(0.5)) + toNumber(i.value)
    }
  }
  // Both sides do the same floating-point operations in the same order, so the results can be
  // compared strictly, without a tolerance.
  return measure(
    () => runToEnd(runtime, top, cat),
    byHand,
    () => value('a') === a.value,
  )
}

export function sieve() {
  const { runtime, cat, value } = project(['i', 'k'], ['numbers'])
  const work = custom('work')
  // The list holds a 1 for each number not yet crossed out. For `i` = 2 the inner loop writes 0 at
  // places 4, 6, 8 and so on; it can start at the square because smaller multiples have a smaller
  // factor. The outer loop ends after 316, as the root of 100,000 is about 316.2. Place 1 is never
  // visited and keeps its 1.
  put(
    cat,
    work.define(
      empty('numbers'),
      repeat(sieveSize, add('numbers', 1)),
      set('i', '2'),
      until(
        is(read('i'), '>', String(Math.sqrt(sieveSize))),
        when(is(item('numbers', read('i')), '=', '1'), [
          set('k', calculate(read('i'), '*', read('i'))),
          until(
            is(read('k'), '>', String(sieveSize)),
            replace('numbers', read('k'), 0),
            change('k', read('i')),
          ),
        ]),
        change('i', 1),
      ),
    ),
  )
  const top = put(cat, [work.call()])
  const [i, k] = [scalar(), scalar()]
  let numbers: Scalar[] = []
  const byHand = () => {
    numbers = []
    i.value = '2'
    // The length is tested at every push as part of the work being timed; with 100,000 items the
    // limit is not reached.
    for (let left = sieveSize; left >= 1; left--) if (numbers.length < 200_000) numbers.push(1)
    while (!(compare(i.value, Math.sqrt(sieveSize)) > 0)) {
      if (compare(itemAt(numbers, i.value), 1) === 0) {
        k.value = toNumber(i.value) * toNumber(i.value)
        while (!(compare(k.value, sieveSize) > 0)) {
          replaceAt(numbers, k.value, 0)
          k.value = toNumber(k.value) + toNumber(i.value)
        }
      }
      i.value = toNumber(i.value) + 1
    }
  }
  // Arrays become texts joined by commas, so a 1 and a "1" would count as equal here.
  return measure(
    () => runToEnd(runtime, top, cat),
    byHand,
    () => String(value('numbers')) === String(numbers),
  )
}

/** Letter by letter, in no custom block: the script pauses at each turn, as most do. */
export function countingWords() {
  const { runtime, cat, value } = project(['i', 'word', 'letter', 'place', 'text'], ['words', 'counts'])
  const ofWords = (opcode: string) =>
    call(opcode, { LIST: { text: 'words', id: 'words', variableType: 'list' }, ITEM: read('word') })
  // `words` and `counts` run side by side: the count at a place belongs to the word at the same
  // place. A letter is joined to `word` until a blank comes, which either raises the count of a
  // known word or adds a new pair, and then empties `word`.
  const top = put(cat, [
    empty('words'),
    empty('counts'),
    set('text', letters),
    set('word', ''),
    set('i', '1'),
    until(
      is(read('i'), '>', call('operator_length', { STRING: read('text') })),
      set('letter', call('operator_letter_of', { LETTER: read('i'), STRING: read('text') })),
      when(
        is(read('letter'), '=', ' '),
        [
          when(
            ofWords('data_listcontainsitem'),
            [
              set('place', ofWords('data_itemnumoflist')),
              replace('counts', read('place'), calculate(item('counts', read('place')), '+', 1)),
            ],
            [add('words', read('word')), add('counts', '1')],
          ),
          set('word', ''),
        ],
        [set('word', call('operator_join', { STRING1: read('word'), STRING2: read('letter') }))],
      ),
      change('i', 1),
    ),
  ])
  const [i, word, letter, place] = [scalar(), scalar(), scalar(), scalar()]
  let counts: Scalar[] = []
  const byHand = () => {
    const words: Scalar[] = []
    counts = []
    word.value = ''
    i.value = 1
    while (!(toNumber(i.value) > toText(letters).length)) {
      letter.value = toText(letters).charAt(Math.floor(toNumber(i.value)) - 1)
      if (letter.value === ' ') {
        // Case is ignored, so "The" and "the" share one entry, which gains 4 with each sentence
        // and ends at 800.
        const wanted = toText(word.value).toLowerCase()
        const isSame = (other: Scalar) => toText(other).toLowerCase() === wanted
        if (words.some(isSame)) {
          // The list is searched a second time on purpose, since the script also asks first
          // whether the word is there and then where. Adding one gives a place that counts from
          // one, and the next line takes it off again.
          place.value = words.findIndex(isSame) + 1
          counts[toNumber(place.value) - 1] = toNumber(counts[toNumber(place.value) - 1]) + 1
        } else {
          words.push(word.value as Scalar)
          counts.push('1')
        }
        word.value = ''
      } else word.value = toText(word.value) + toText(letter.value)
      i.value = toNumber(i.value) + 1
    }
  }
  return measure(
    () => runToEnd(runtime, top, cat),
    byHand,
    () => String(value('counts')) === String(counts),
  )
}

/** A block that calls itself, and a small one inside its loop. */
export function sorting() {
  const { runtime, cat, value } = project(['n', 'i', 'j', 'pivot', 'seed'], ['numbers', 'stack'])
  const [swap, sort, fill] = [
    custom('swap %s %s', 'a', 'b'),
    custom('sort %s %s', 'low', 'high'),
    custom('fill'),
  ]
  const [low, high] = [parameter('low'), parameter('high')]
  put(
    cat,
    swap.define(
      set('n', item('numbers', parameter('a'))),
      replace('numbers', parameter('a'), item('numbers', parameter('b'))),
      replace('numbers', parameter('b'), read('n')),
    ),
  )
  // Quicksort with the last item as pivot: `i` marks where the next smaller item goes. With 3, 1,
  // 2 the pivot is 2; 1 is swapped forward to give 1, 3, 2, and the final swap puts the pivot
  // between them: 1, 2, 3. The variables are shared by all nested calls, while `low` and `high`
  // belong to each call.
  put(
    cat,
    sort.define(
      set('pivot', item('numbers', high)),
      set('i', low),
      set('j', low),
      until(
        is(read('j'), '=', high),
        when(is(item('numbers', read('j')), '<', read('pivot')), [
          swap.call(read('i'), read('j')),
          change('i', 1),
        ]),
        change('j', 1),
      ),
      swap.call(read('i'), high),
      when(is(low, '<', calculate(read('i'), '-', 1)), [
        // The first half's sorting changes "i".
        add('stack', read('i')),
        sort.call(low, calculate(read('i'), '-', 1)),
        set('i', item('stack', lengthOf('stack'))),
        call('data_deleteoflist', {
          LIST: { text: 'stack', id: 'stack', variableType: 'list' },
          INDEX: lengthOf('stack'),
        }),
      ]),
      when(is(calculate(read('i'), '+', 1), '<', high), [sort.call(calculate(read('i'), '+', 1), high)]),
    ),
  )
  // Starting from 7, the seeds are 4610, 5223 and so on. These factors run through all 7875
  // remainders before one comes again, so the 7000 numbers are all different. Refilling also
  // matters for timing: each round sorts the same unsorted list.
  put(
    cat,
    fill.define(
      empty('numbers'),
      set('seed', '7'),
      repeat(
        sortedCount,
        set(
          'seed',
          call('operator_mod', {
            NUM1: calculate(calculate(read('seed'), '*', 421), '+', 1663),
            NUM2: 7875,
          }),
        ),
        add('numbers', read('seed')),
      ),
    ),
  )
  const top = put(cat, [fill.call(), sort.call(1, sortedCount)])
  const [n, i, j, pivot, seed] = [scalar(), scalar(), scalar(), scalar(), scalar()]
  let numbers: Scalar[] = []
  // Needs no reset between rounds, because every push in `sortByHand` is matched by a pop.
  const stack: Scalar[] = []
  const swapByHand = (a: unknown, b: unknown) => {
    n.value = itemAt(numbers, a)
    replaceAt(numbers, a, itemAt(numbers, b))
    replaceAt(numbers, b, n.value)
  }
  const sortByHand = (low: Scalar, high: Scalar) => {
    pivot.value = itemAt(numbers, high)
    i.value = low
    j.value = low
    while (!isEqual(j.value, high)) {
      if (compare(itemAt(numbers, j.value), pivot.value) < 0) {
        swapByHand(i.value, j.value)
        i.value = toNumber(i.value) + 1
      }
      j.value = toNumber(j.value) + 1
    }
    swapByHand(i.value, high)
    if (compare(low, toNumber(i.value) - 1) < 0) {
      // The nested call overwrites `i`, which the second half still needs. `pivot` and `j` are
      // overwritten too, but are not read again after this point.
      stack.push(i.value)
      sortByHand(low, toNumber(i.value) - 1)
      i.value = stack.pop()!
    }
    if (compare(toNumber(i.value) + 1, high) < 0) sortByHand(toNumber(i.value) + 1, high)
  }
  const byHand = () => {
    numbers = []
    seed.value = '7'
    for (let left = sortedCount; left >= 1; left--) {
      seed.value = (toNumber(seed.value) * 421 + 1663) % 7875
      numbers.push(seed.value)
    }
    sortByHand(1, sortedCount)
  }
  return measure(
    () => runToEnd(runtime, top, cat),
    byHand,
    () => String(value('numbers')) === String(numbers),
  )
}
