import type { HandReport } from './random-hand'

interface Point {
  x: number
  y: number
}

/** What the random hand lends to a pull. */
export interface Hand {
  random(below: number): number
  /** One frame. */
  turn(): Promise<unknown>
  point(type: 'down' | 'move' | 'up', at: Point, button?: number, ctrlKey?: boolean): void
  press(key: string, ctrlKey?: boolean): void
}

/**
 * Runs in the page of a block IDE: takes what is under the pointer and pulls it as a child does, in many small moves,
 * from any side, a little too far and back. Says what was done, and what is not as the child would have it.
 */
export async function childsPull(from: Point, hand: Hand): Promise<HandReport> {
  // biome-ignore lint/suspicious/noExplicitAny: the page's own objects, which have no types here
  type Any = any
  interface Joint extends Point {
    connection: Any
    block: string
    /** The input, or "next". */
    place: string
  }
  interface End extends Point {
    connection: Any
  }
  interface Stand extends Point {
    name: string
    typed: string
    /** The block that holds it, and where; empty for one that begins a script. */
    holder: string
    place: string
  }
  type Stands = Map<string, Stand>
  const { random, turn, point, press } = hand
  const { Blockly, store } = globalThis as Any
  const workspace = store.getState().scratchGui.workspace.workspace
  const { INPUT_VALUE, OUTPUT_VALUE, NEXT_STATEMENT, PREVIOUS_STATEMENT } = Blockly.ConnectionType
  const one = <T>(some: readonly T[]): T => some[random(some.length)]!
  const between = (low: number, high: number) => low + random(high - low + 1)
  const faults: string[] = []

  /** Typed values belong to the block around them, but a signature is something of its own. */
  const isOwn = (block: Any) => !block.isShadow() || block.type === 'procedures_prototype'
  const textOf = (block: Any): string =>
    [block.type, ...block.getFields().map((field: Any) => field.getValue())].join(' ')
  const typedIn = (block: Any): string =>
    block.inputList
      .flatMap(({ connection }: Any) => connection?.targetBlock() ?? [])
      .map((value: Any) => (isOwn(value) ? '' : `${textOf(value)} ${typedIn(value)}`))
      .join()
  const placeIn = (parent: Any, block: Any): string => parent?.getInputWithBlock(block)?.name ?? 'next'

  function stands(blocks: Any[] = workspace.getAllBlocks(false)): Stands {
    const found: Stands = new Map()
    for (const block of blocks) {
      if (!isOwn(block) || block.isInsertionMarker()) continue
      const parent = block.getParent()
      const { x, y } = parent ? { x: 0, y: 0 } : block.getRelativeToSurfaceXY()
      const holder = parent?.id ?? ''
      const place = parent ? placeIn(parent, block) : ''
      found.set(block.id, { name: textOf(block), typed: typedIn(block), holder, place, x, y })
    }
    return found
  }

  /** What one has that the other lacks, or has elsewhere. */
  function differences(before: Stands, after: Stands, isExact = true): string[] {
    const found: string[] = []
    for (const id of new Set([...before.keys(), ...after.keys()])) {
      const [one, other] = [before.get(id), after.get(id)]
      if (!one || !other) found.push(one ? `${one.name} is gone` : `${other!.name} is new`)
      else if (one.holder !== other.holder || one.place !== other.place)
        found.push(`${one.name} hangs elsewhere`)
      else if (!isExact) continue
      else if (one.name !== other.name || one.typed !== other.typed)
        found.push(`${one.name} ${one.typed} is ${other.name} ${other.typed}`)
      else if (Math.hypot(one.x - other.x, one.y - other.y) > 0.6)
        found.push(`${one.name} moved from ${one.x}, ${one.y} to ${other.x}, ${other.y}`)
    }
    return found
  }

  function describeEdit({ type, blockId, reason, oldCoordinate: from, newCoordinate: to }: Any): string {
    const place = ({ x, y }: Point) => `${Math.round(x)}, ${Math.round(y)}`
    const way = from && to ? `from ${place(from)} to ${place(to)}` : ''
    return `edit: ${type} ${workspace.getBlockById(blockId)?.type ?? blockId} ${reason ?? ''} ${way}`
  }

  /** Blocks are pushed aside, and told of, some frames after a drop. */
  async function settled(): Promise<Stands> {
    let now = stands()
    for (let calm = 0; calm < 5; ) {
      await turn()
      const next = stands()
      calm = differences(now, next).length ? 0 : calm + 1
      now = next
    }
    return now
  }

  async function becomes(wanted: Stands, what: string) {
    const end = Date.now() + 5000
    let left = differences(wanted, await settled())
    while (left.length && Date.now() < end) left = differences(wanted, await settled())
    faults.push(...left.map(fault => `after ${what}: ${fault}`))
  }

  /** Without what was typed, which counts when the hand goes elsewhere. Of many steps the first are forgotten. */
  const lastStep = () =>
    workspace.getUndoStack().findLast(({ type }: Any) => ['create', 'move', 'delete'].includes(type))

  const before = await settled()
  const stepBefore = lastStep()
  /** With Ctrl, what hangs below the block or in it takes its place. */
  const isAlone = !random(4)
  let at = from
  const move = (to: Point) => {
    at = to
    point('move', to, 0, isAlone)
  }
  async function wander(to: Point, steps: number) {
    const { x, y } = at
    for (let step = 1; step <= steps; step++) {
      const shake = step < steps ? () => random(3) - 1 : () => 0
      move({
        x: x + ((to.x - x) * step) / steps + shake(),
        y: y + ((to.y - y) * step) / steps + shake(),
      })
      if (!random(4)) await turn()
    }
  }

  point('move', from)
  point('down', from)
  await wander({ x: from.x + 12, y: from.y + between(-6, 6) }, 6)
  const held = workspace.currentGesture_?.dragger?.draggable
  if (!held?.getDescendants) {
    point('up', at)
    return { gestures: ['pull nothing'], faults }
  }
  const isNew = !before.has(held.id)
  const taken = stands(held.getDescendants(false))

  // Where everything stands while nothing is shown: there the child saw it.
  held.dragStrategy.connectionPreviewer?.hidePreview()
  Blockly.renderManagement.triggerQueuedRenders(workspace)
  const own = new Set(held.getDescendants(false))
  const joints: Joint[] = workspace
    .getAllBlocks(false)
    .filter((block: Any) => !own.has(block) && !block.isInsertionMarker())
    .flatMap((block: Any) =>
      block.getConnections_(false).map((connection: Any) => ({
        connection,
        block: block.id,
        place: connection.getParentInput()?.name ?? 'next',
        x: connection.x,
        y: connection.y,
      })),
    )
  /** Joints and holes of held blocks, as seen from their own place. */
  const home = held.getRelativeToSurfaceXY()
  const endsOf = (connections: Any[]): End[] =>
    connections.map(connection => {
      const { x, y } = connection.getSourceBlock().getRelativeToSurfaceXY()
      const offset = connection.getOffsetInBlock()
      return { connection, x: x + offset.x - home.x, y: y + offset.y - home.y }
    })
  /** With these they join others; near any other they only push each other aside. */
  const ends = endsOf([
    ...new Set([...held.getConnections_(false), held.lastConnectionInStack(true)].filter(Boolean)),
  ])
  const allEnds = endsOf([...own].flatMap((block: Any) => block.getConnections_(false)))
  const opposite = { [INPUT_VALUE]: OUTPUT_VALUE, [OUTPUT_VALUE]: INPUT_VALUE }
  Object.assign(opposite, { [NEXT_STATEMENT]: PREVIOUS_STATEMENT, [PREVIOUS_STATEMENT]: NEXT_STATEMENT })
  const fits = (end: Any, joint: Any) =>
    workspace.connectionChecker.canConnect(end, joint, true, Number.POSITIVE_INFINITY)
  /** How far each joint is from an end while the held blocks lie there. */
  const reach = ({ x, y }: Point, from = ends) =>
    from.flatMap(end =>
      joints
        .filter(({ connection }) => connection.type === opposite[end.connection.type])
        .map(joint => ({ end, joint, distance: Math.hypot(x + end.x - joint.x, y + end.y - joint.y) })),
    )

  // Where to.
  const area = workspace.getInjectionDiv().getBoundingClientRect()
  const border = workspace.getFlyout().getClientRect().right
  const isOverScripts = ({ x, y }: Point) =>
    x > border + 2 && x < area.right - 2 && y > area.top + 2 && y < area.bottom - 2
  const onScreen = ({ x, y }: Point): Point => {
    const place = held.getRelativeToSurfaceXY()
    return { x: at.x + (x - place.x) * workspace.scale, y: at.y + (y - place.y) * workspace.scale }
  }

  /** Where to let go for a joint or hole so that only this one can be meant, if there is such a place. */
  function placeAt(joint: Joint, end: End, shake: number): Point | undefined {
    if (end.connection.type === INPUT_VALUE || !fits(end.connection, joint.connection)) return undefined
    const filling = joint.connection.type === INPUT_VALUE && joint.connection.targetBlock()
    // Who means the block in a hole, and not a hole of its own, comes from further left.
    const isFilled = filling && !filling.isShadow()
    const goal = {
      x: joint.x - end.x + between(-shake, shake) - (isFilled ? 21 : 0),
      y: joint.y - end.y + between(-shake, shake),
    }
    const near = Math.hypot(goal.x + end.x - joint.x, goal.y + end.y - joint.y)
    /** The hole that is filled by the block with this one begins almost where this one does. */
    const isAround = (other: Joint) =>
      !isFilled &&
      joint.x - other.x < 24 &&
      other.connection.type === INPUT_VALUE &&
      other.connection.targetBlock()?.getDescendants(false).includes(joint.connection.getSourceBlock())
    const clear = end.connection.type === OUTPUT_VALUE ? 4 : 24
    const isUnclear = reach(goal).some(
      other =>
        other.distance < near + clear &&
        other.joint !== joint &&
        !isAround(other.joint) &&
        fits(other.end.connection, other.joint.connection),
    )
    return isUnclear || !isOverScripts(onScreen(goal)) ? undefined : onScreen(goal)
  }

  function aim() {
    // A hole inside another is the hardest to hit.
    const nested = joints.filter(
      ({ connection: { type, sourceBlock_: block } }) => type === INPUT_VALUE && block.outputConnection,
    )
    for (let times = 0; times < 60 && joints.length; times++) {
      const [joint, end] = [one(times < 30 && nested.length ? nested : joints), one(ends)]
      const goal = placeAt(joint, end, 3)
      if (goal) return { joint, end, goal }
    }
    return undefined
  }

  /** Who only means to press a block slips a little. */
  function slip() {
    const stood = before.get(held.id)
    const joint = joints.find(({ block, place }) => block === stood?.holder && place === stood.place)
    const end = ends.find(({ connection: { type } }) => type === OUTPUT_VALUE || type === PREVIOUS_STATEMENT)
    const goal = joint && end && placeAt(joint, end, 7)
    return goal && { joint, end, goal }
  }

  // A name out of a signature is often let go where it was taken.
  const choice = isNew && isOverScripts(from) && random(2) ? 6 : random(13)
  const aimed = choice < 5 ? aim() : choice === 5 ? slip() : undefined
  const somewhere = (left: number, top: number, right: number, bottom: number) => ({
    x: between(Math.ceil(left), Math.floor(right)),
    y: between(Math.ceil(top), Math.floor(bottom)),
  })
  const goal =
    aimed?.goal ??
    (choice < 8
      ? { x: from.x + between(-60, 60), y: from.y + between(-40, 40) }
      : choice < 10
        ? somewhere(border + 4, area.top + 4, area.right - 4, area.bottom - 4)
        : choice < 12
          ? somewhere(area.left + 4, area.top + 4, border - 4, area.bottom - 4)
          : one([
              { x: 150, y: 200 },
              { x: area.left + 300, y: area.top - 12 },
            ]))

  // From any side, past it and back.
  const clamp = ({ x, y }: Point) => ({
    x: Math.min(Math.max(x, 2), innerWidth - 2),
    y: Math.min(Math.max(y, 2), innerHeight - 2),
  })
  const angle = random(360) * (Math.PI / 180)
  const beside = (distance: number) =>
    clamp({ x: goal.x + Math.cos(angle) * distance, y: goal.y + Math.sin(angle) * distance })
  await wander(beside(between(40, 160)), between(12, 35))
  await wander(beside(-between(0, 30)), between(8, 25))
  await wander(goal, between(4, 14))
  await turn()

  const lies = held.getRelativeToSurfaceXY()
  const nearestOf = (from: End[]) =>
    reach(lies, from).reduce((least, { distance }) => Math.min(least, distance), Number.POSITIVE_INFINITY)
  const nearest = nearestOf(ends)
  const isOutside = at.x < area.left || at.x > area.right || at.y < area.top || at.y > area.bottom
  const isThrown = !isOutside && at.x < border
  point('up', at)
  const after = await settled()

  const name = [...taken.values()][0]!.name
  const target = aimed && `${before.get(aimed.joint.block)?.name} ${aimed.joint.place}`
  const gesture = `pull ${name}${isAlone ? ' alone' : ''} to ${target ?? (isOutside ? 'the outside' : isThrown ? 'the palette' : 'the ground')}`
  const tell = (fault: string) => isAlone || faults.push(`${gesture}: ${fault}`)
  const isUsed =
    held.type === 'procedures_definition' && !!document.querySelector('[role=dialog], [role=alertdialog]')

  if (isOutside || isThrown) {
    const isBack = isOutside || isNew || isUsed
    const left = new Map([...before].filter(([id]) => isBack || !taken.has(id)))
    for (const fault of differences(left, after, false)) tell(fault)
  } else {
    const now = after.get(held.id)
    for (const [id, stood] of new Map([...before, ...taken])) {
      const stays = after.get(id)
      if (!stays) tell(`${stood.name} is gone`)
      if (!stays || id === held.id || (stays.holder === stood.holder && stays.place === stood.place)) continue
      // What was where the held blocks are now hangs in or below them, or lies loose; or they were put above it.
      const gaveWay = stood.holder === now?.holder && stood.place === now.place
      const isFree = taken.has(stays.holder) || (stays.holder === '' && gaveWay)
      if (nearest > 68 || !isFree || (stood.holder !== '' && !gaveWay)) tell(`${stood.name} hangs elsewhere`)
    }
    for (const [id, { name }] of after) if (!before.has(id) && !taken.has(id)) tell(`${name} is new`)
    if (now && nearest > 68) {
      if (now.holder)
        tell(`it hangs on ${after.get(now.holder)?.name}, ${Math.round(nearest)} from every joint`)
      else if (nearestOf(allEnds) > 68 && Math.hypot(now.x - lies.x, now.y - lies.y) > 1)
        tell(`let go at ${lies.x}, ${lies.y}, it lies at ${now.x}, ${now.y}`)
    }
    if (aimed) {
      const { joint, end } = aimed
      const isThere =
        end.connection.type === OUTPUT_VALUE || end.connection.type === PREVIOUS_STATEMENT
          ? now?.holder === joint.block && now.place === joint.place
          : taken.has(after.get(joint.block)?.holder ?? '')
      if (!isThere)
        tell(`it ${now?.holder ? `hangs on ${after.get(now.holder)?.name} ${now.place}` : 'lies loose'}`)
    }
  }

  const isChanged = differences(before, after).length > 0
  if (!isChanged && lastStep() !== stepBefore)
    faults.push(`${gesture}: it changes nothing, but can be undone`)
  if (!faults.length && isChanged && !isUsed) {
    press('z', true)
    await becomes(before, `${gesture} and undo`)
    if (!faults.length) {
      press('y', true)
      await becomes(after, `${gesture}, undo and redo`)
    }
  }
  if (faults.length) faults.push(...workspace.undoStack_.slice(-8).map(describeEdit))
  return { gestures: [gesture], faults }
}
