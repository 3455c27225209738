/*
 * Builds palettes as XML text, parses them with jsdom and compares what stands in each category.
 * `parse` turns the text into a root element, and `read` reduces one category to short strings
 * that the tests can list. Stage, sprite, extension and default palettes are covered in turn.
 */
import { JSDOM } from 'jsdom'
import { afterEach, expect, test, vi } from 'vitest'
import { makeDefaultToolbox } from './host-toolboxes'
import { Messages } from './messages'
import { makeToolboxXml } from './palette-contents'

const { DOMParser } = new JSDOM().window
// Constructing it fills `Blockly.Msg`, where `messageText` looks up the label for the stage.
new Messages()

function parse(text: string) {
  const document = new DOMParser().parseFromString(text, 'text/xml')
  // An XML parser reports malformed text as a `parsererror` element instead of throwing, so this
  // has to be looked for.
  expect(document.querySelector('parsererror')).toBeNull()
  return document.documentElement
}

/** The contents of a category, as one reads them: opcodes with their ids, "-" for a gap. */
function read(root: Element, category: string): string[] {
  return [...root.querySelectorAll(`category#${category} > *`)].map(item =>
    item.nodeName === 'sep'
      ? '-'
      : `${item.getAttribute('type') ?? item.nodeName}${item.id && `#${item.id}`}`,
  )
}

// The stubbed `navigator` would otherwise still be there for the tests that follow.
afterEach(() => vi.unstubAllGlobals())

test('the stage has its own palette', () => {
  const root = parse(makeToolboxXml(true, 'stage'))
  // The two gaps in a row enclose the place where a sprite has its motion blocks.
  expect(read(root, 'common')).toEqual([
    'event_whenflagclicked',
    'event_whenstageclicked',
    '-',
    'control_wait',
    'control_forever#forever',
    '-',
    '-',
    'looks_switchbackdropto',
    'looks_nextbackdrop',
    '-',
  ])
  expect(read(root, 'motion')).toEqual(['label', '-'])
  expect(read(root, 'looks').slice(0, 3)).toEqual([
    'looks_subtitleforsecs',
    'looks_subtitle',
    'looks_subtitle2hide',
  ])
})

test('reporters and menus of a sprite carry its id, whatever stands in it', () => {
  const own = (id: string) =>
    [...parse(makeToolboxXml(false, id)).querySelectorAll('block')].map(block => block.id)
  // "switchcostumeto" is expected twice, since the block stands both in the common category and in
  // looks.
  const ids = own('s1').filter(id => id.startsWith('s1_'))
  expect(ids).toEqual(
    'switchcostumeto xposition yposition direction switchcostumeto costumenumbername size sound_playuntildone sound_play'
      .split(' ')
      .map(name => `s1_${name}`),
  )
  // Quotes, angle brackets and ampersands in a target id must come back unchanged after being
  // written to XML and parsed.
  expect(own('a"><b&\'')).toContain('a"><b&\'_xposition')
  const go = parse(makeToolboxXml(false, 's1')).querySelector('block[type=motion_gotoxy]')!
  expect([...go.querySelectorAll('shadow')].map(shadow => [shadow.id, shadow.textContent])).toEqual([
    ['movex', '0'],
    ['movey', '0'],
  ])
})

test.each([
  ['on a computer', 'Chrome', ['-', 'extra_see', '-']],
  ['in the tablet app', 'iPad', ['-', 'sensing_username#username', '-']],
])('the blocks of extensions stand in their places %s', (_, userAgent, end) => {
  vi.stubGlobal('navigator', { userAgent })
  const pen = '<category id="pen" name="画笔"></category>'
  const root = parse(
    makeToolboxXml(false, 's1', pen, '<block type="extra_drum"/>', '<block type="extra_see"/>'),
  )
  // Direct children only, and without separators: sound is the sixth category, so the slice from 5
  // begins with it.
  const order = [...root.querySelectorAll(':scope > category')].map(category => category.id)
  expect(order.slice(5, 8)).toEqual(['sound', 'pen', 'sensing'])
  expect(read(root, 'sound').slice(-4)).toEqual(['sound_volume#volume', '-', 'extra_drum', '-'])
  expect(read(root, 'sensing').slice(-3)).toEqual(end)
})

test('the default palette has twelve categories', () => {
  const root = parse(makeDefaultToolbox())
  // Gaps count as children, too, so these numbers exceed those of the blocks.
  const counts = [...root.children].map(category => category.children.length)
  expect(counts).toEqual([21, 19, 10, 8, 11, 17, 22, 7, 0, 0, 34, 8])
  const steps = root.querySelector('block#motion_movesteps')!
  expect(steps.textContent).toBe('10')
})
