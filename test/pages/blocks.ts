import type { BlockRow } from '#common/blocks/row'
import { workspaceColours } from '#ide/blocks/colours'
import { createBlockLibrary } from '#ide/blocks/library'
import { makeToolboxXml } from '#ide/blocks/palette-contents'

// The blocks area alone, with a made-up project: `?target=s1`, `?stage`, `&locale=en`.
const query = new URLSearchParams(location.search)
const isStage = query.has('stage')
const targetId = isStage ? 'stage' : (query.get('target') ?? 's1')
const monitored = new Set(query.getAll('monitored'))
/** What the palette has told. */
const heard: unknown[] = []

/** A block of another palette: a hat with scripts inside, a colour of its own, sliders, and texts that come with it. */
const machine: BlockRow = {
  opcode: 'machine_start',
  category: 'rovik',
  shape: 'hat',
  colour: '#1A62E7',
  message: ['MACHINE', 'MACHINE_START', '%1'],
  args: [
    { field: 'speed', kind: 'slider', value: '100', min: 0, max: 255 },
    { input: 'matrix', shadow: 'matrix', check: 'Number' },
    { stack: 'SUBSTACK' },
  ],
}

const library = createBlockLibrary({
  rows: [machine],
  messages: { 'zh-cn': { MACHINE: '机器', MACHINE_START: '以 %1 开动 %2' } },
  media: '/static/ide/static/blocks-media/',
  menus: {
    isStage: () => isStage,
    sounds: () => ['喵'],
    costumes: () => ['小猫1', '小猫2'],
    backdrops: () => ['背景1'],
    sprites: () => ['小狗'],
  },
  isMonitored: id => monitored.has(id),
  extensionStatus: () => library.StatusButtonState.READY,
  cloudVariables: query.has('cloud'),
})
library.messages.setLocale(query.get('locale') ?? 'zh-cn')

const workspace = library.inject('blocks', {
  toolbox: makeToolboxXml(isStage, targetId),
  colours: workspaceColours,
  zoom: { controls: true, wheel: true, startScale: 1, maxScale: 1.5, minScale: 0.5 },
  grid: { spacing: 20, length: 20, colour: '#424789' },
  comments: true,
  collapse: false,
  scrollbars: true,
})
workspace
  .getFlyout()!
  .getWorkspace()
  .addChangeListener(event => {
    const { element, newValue, blockId } = event as never
    if (element === 'checkbox') heard.push([element, newValue, blockId])
  })

interface Described {
  type: string | null
  id: string
  fields: Record<string, [text: string | null, id: string]>
  inputs: Record<string, Described[]>
}

/** A block of a document with all that projects keep of it. */
function describe(block: Element): Described {
  const named = (...names: string[]) => [...block.children].filter(child => names.includes(child.nodeName))
  return {
    type: block.getAttribute('type'),
    id: `${block.nodeName} ${block.id}`,
    fields: Object.fromEntries(
      named('field').map(field => [field.getAttribute('name'), [field.textContent, field.id]]),
    ),
    inputs: Object.fromEntries(
      named('value', 'statement', 'next').map(input => [
        input.getAttribute('name') ?? 'next',
        [...input.children].map(describe).sort((a, b) => a.id.localeCompare(b.id)),
      ]),
    ),
  }
}

const scripts = (document: Element) => [...document.querySelectorAll(':scope > block')].map(describe)

/** Loads a document and tells what went in, what the workspace makes of it, and the size of its first block. */
async function roundTrip(text: string) {
  const document = library.Xml.textToDom(text)
  library.Xml.clearWorkspaceAndLoadFromXml(document, workspace)
  await library.renderManagement.finishQueuedRenders()
  const { width, height } = workspace.getTopBlocks(true)[0]!.getHeightWidth()
  return {
    given: scripts(document),
    kept: scripts(library.Xml.workspaceToDom(workspace) as Element),
    drawn: width > 8 && height > 8,
    texts: [...workspace.getCanvas().querySelectorAll('text')].map(element => element.textContent),
  }
}

Object.assign(globalThis, { blocksPage: { library, workspace, makeToolboxXml, heard, scripts, roundTrip } })
