import * as Blockly from 'blockly/core'

type Place = { connection: Blockly.RenderedConnection; x: number; y: number }
type Candidate = {
  local: Blockly.RenderedConnection
  neighbour: Blockly.RenderedConnection
  distance: number
}

/** What the library keeps to itself of a drag. */
interface Aim {
  connectionCandidate: Candidate | null
  getSearchRadius(): number
  getLocalConnections(held: Blockly.BlockSvg): Blockly.RenderedConnection[]
  getConnectionCandidate(held: Blockly.BlockSvg, way: Blockly.utils.Coordinate): Candidate | null
}

/**
 * Blocks join where they are held. The gap that shows where they would go pushes others away; these still count as
 * standing where they stood, or a block on its way into a loop would push the loop along before it.
 */
export function aimPastGap(strategy: Blockly.dragging.BlockDragStrategy): void {
  const aim = strategy as unknown as Aim
  const { getConnectionCandidate } = aim
  let places: Place[] | undefined
  aim.getConnectionCandidate = (held, way) => {
    if (!held.previousConnection && !held.nextConnection) return getConnectionCandidate.call(aim, held, way)
    places ??= placesIn(held.workspace)
    const checker = held.workspace.connectionChecker
    let found: Candidate | null = null
    let radius = aim.getSearchRadius()
    for (const local of aim.getLocalConnections(held))
      for (const { connection: neighbour, x, y } of places) {
        const distance = Math.hypot(local.x + way.x - x, local.y + way.y - y)
        if (distance > radius || neighbour.getSourceBlock().isDeadOrDying()) continue
        if (!checker.canConnect(local, neighbour, true, Number.POSITIVE_INFINITY)) continue
        found = { local, neighbour, distance }
        radius = distance
      }
    return found
  }
}

/** Where blocks can be joined above and below, while nothing is shown yet. */
function placesIn(workspace: Blockly.WorkspaceSvg): Place[] {
  // The script that the held block has left closes up only now.
  Blockly.renderManagement.triggerQueuedRenders(workspace)
  const { NEXT_STATEMENT, PREVIOUS_STATEMENT } = Blockly.ConnectionType
  return workspace
    .getAllBlocks(false)
    .flatMap(block => block.getConnections_(false))
    .filter(({ type }) => type === NEXT_STATEMENT || type === PREVIOUS_STATEMENT)
    .map(connection => ({ connection, x: connection.x, y: connection.y }))
}
