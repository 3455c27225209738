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
  currCandidateIsBetter(now: Candidate, way: Blockly.utils.Coordinate, next: Candidate): boolean
}

/** A nested block's first hole begins so close behind the hole that the block fills: whoever aims at one means it. */
const nestedWithin = 24
/** Who means the nested block itself comes from further left. */
const replacesFrom = 16

/**
 * Blocks join where they are held, and only above the scripts. The gap that shows where they would go pushes others
 * away; these still count as standing where they stood, or a block on its way into a loop would push the loop along
 * before it.
 */
export function aimPastGap(
  strategy: Blockly.dragging.BlockDragStrategy,
  held: Blockly.BlockSvg,
  isOverScripts: () => boolean,
): void {
  const aim = strategy as unknown as Aim
  const { workspace } = held
  const checker = workspace.connectionChecker
  const fits = (local: Blockly.RenderedConnection, neighbour: Blockly.RenderedConnection) =>
    !neighbour.getSourceBlock().isDeadOrDying() &&
    checker.canConnect(local, neighbour, true, Number.POSITIVE_INFINITY)
  let places: Place[] | undefined

  aim.getConnectionCandidate = (_, way) => {
    if (!isOverScripts()) return null
    places ??= placesFor(held)
    let found: (Candidate & { place: Place }) | null = null
    let radius = aim.getSearchRadius()
    for (const local of aim.getLocalConnections(held))
      for (const place of places) {
        const distance = Math.hypot(local.x + way.x - place.x, local.y + way.y - place.y)
        if (distance > radius || !fits(local, place.connection)) continue
        found = { local, neighbour: place.connection, distance, place }
        radius = distance
      }
    if (found && found.local === held.outputConnection)
      found.neighbour = innermost(found.place, found.local, found.local.x + way.x, places)
    return found
  }

  /** The hole that is meant by who holds a value's left end at `x`, near this one. */
  function innermost(
    hole: Place,
    value: Blockly.RenderedConnection,
    x: number,
    places: Place[],
  ): Blockly.RenderedConnection {
    const filling = hole.connection.targetBlock()
    if (!filling || filling.isShadow() || x < hole.x - replacesFrom) return hole.connection
    const inner = places.find(
      place =>
        place.connection.getSourceBlock() === filling &&
        place.x < hole.x + nestedWithin &&
        fits(value, place.connection),
    )
    return inner ? innermost(inner, value, x, places) : hole.connection
  }

  // Holes lie closer together than places in scripts, and showing one moves nothing: the nearest is the one.
  if (held.outputConnection) aim.currCandidateIsBetter = () => false
}

/** Where the held block can be joined with others, while nothing is shown yet. */
function placesFor({ workspace, outputConnection }: Blockly.BlockSvg): Place[] {
  // The script that the held block has left closes up only now.
  Blockly.renderManagement.triggerQueuedRenders(workspace)
  const { INPUT_VALUE, OUTPUT_VALUE, NEXT_STATEMENT, PREVIOUS_STATEMENT } = Blockly.ConnectionType
  const kinds = outputConnection ? [INPUT_VALUE, OUTPUT_VALUE] : [NEXT_STATEMENT, PREVIOUS_STATEMENT]
  return workspace
    .getAllBlocks(false)
    .flatMap(block => block.getConnections_(false))
    .filter(({ type }) => kinds.includes(type))
    .map(connection => ({ connection, x: connection.x, y: connection.y }))
}
