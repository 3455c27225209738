import * as Blockly from 'blockly/core'
import { freePlace } from '#common/free-place'
import { blockXml } from '../palette-xml'
import { emptySignature } from './blocks'
import { definitions, withFreeCode } from './definitions'
import { writeSignature } from './signature'

/** Opens the dialog that makes a block; it calls back with the finished signature. */
export type EditSignature = (mutation: Element, done: (mutation: Element) => void) => void

/** What lies over the scripts, in their coordinates. */
function buttonAreas(workspace: Blockly.WorkspaceSvg) {
  const pointIn = (x: number, y: number) =>
    Blockly.utils.svgMath.screenToWsCoordinates(workspace, new Blockly.utils.Coordinate(x, y))
  return [...workspace.getInjectionDiv().querySelectorAll('.blockActions, .blocklyZoom')].map(buttons => {
    const area = buttons.getBoundingClientRect()
    const { x: left, y: top } = pointIn(area.left, area.top)
    const { x: right, y: bottom } = pointIn(area.right, area.bottom)
    return { left, top, right, bottom }
  })
}

/** Puts the hat of a new block where the student looks. */
export function addDefinition(workspace: Blockly.WorkspaceSvg, mutation: Element) {
  Blockly.Events.setGroup(true)
  const hat = Blockly.utils.xml.textToDom(
    '<xml><block type="procedures_definition"><value name="custom_block"><shadow type="procedures_prototype"></shadow></value></block></xml>',
  )
  hat.querySelector('shadow')!.append(mutation.cloneNode(true))
  const block = Blockly.Xml.domToBlock(hat.firstElementChild!, workspace) as Blockly.BlockSvg
  Blockly.renderManagement.triggerQueuedRenders(workspace)
  const { width, height } = block.getHeightWidth()
  const { left, top, ...size } = workspace.getMetricsManager().getViewMetrics(true)
  const others = workspace.getTopBoundedElements().filter(element => element !== block)
  const taken = [...others.map(element => element.getBoundingRectangle()), ...buttonAreas(workspace)]
  // Where the view is full, the student is taken to a place beside it.
  const places = [1, 3].map(times => {
    const view = { left: left + 40, top: top + 40, right: left, bottom: top }
    view.right += times * size.width
    view.bottom += times * size.height
    return freePlace(view, taken, width + 20, height + 20)
  })
  const { x, y } = places.find(({ covered }) => !covered) ?? places[0]!
  block.moveBy(x, y)
  workspace.scrollBoundsIntoView(block.getBoundingRectangle(), 40)
  Blockly.Events.setGroup(false)
}

/** The student's own blocks: the button that makes one, then a call for each. */
export function proceduresCategory(workspace: Blockly.WorkspaceSvg, edit: EditSignature): Element[] {
  workspace.registerButtonCallback('NEW_PROCEDURE', () => {
    const signature = { ...emptySignature(), code: Blockly.Msg.PROCEDURES_DEFAULT_NAME! }
    edit(writeSignature(signature), mutation => addDefinition(workspace, withFreeCode(mutation, workspace)))
  })
  const calls = definitions(workspace).map(prototype => {
    const mutation = prototype.definitionMutationToDom()
    mutation.setAttribute('generateshadows', 'true')
    return blockXml({ type: 'procedures_call', mutation })
  })
  const button =
    '<button text="%{BKY_NEW_PROCEDURE}" callbackKey="NEW_PROCEDURE" web-class="blockPaletteButton"></button>'
  return [...Blockly.utils.xml.textToDom(`<xml>${button}${calls.join('')}</xml>`).children]
}
