/*
 * Drags blocks with the mouse in the block editor and checks where they end up. Every part lays
 * its blocks on an emptied workspace, works out a path in screen pixels from the editor's own
 * positions, pulls, and then reads the workspace. It covers landing in nested holes, the undo
 * history after pulls that change nothing, a name taken out of a signature, and a block thrown
 * away over a hidden script.
 */
import { control, drag, drawn, type Point, place, placeOf, run, withMotion } from '#test/harness/blocks'
import { projectOpen } from '#test/harness/class-ide'
import { expect, test } from '#test/harness/test'

const typed = (text = '') => ({ shadow: { type: 'text', fields: { TEXT: text } } })
const empty = { type: 'operator_or' }
const sum = { type: 'operator_add', inputs: { NUM1: typed('2'), NUM2: typed('3') } }
const signature = `<mutation proccode="跳 %s" argumentids='["高"]' argumentnames='["高度"]'/>`
const jump = { shadow: { type: 'procedures_prototype', extraState: signature } }

test('a block lands where it is held, and what is thrown away takes nothing along', async ({ open }) => {
  const page = await open('static/ide/index.html', {
    screen: [1920, 1080],
    size: [1500, 900],
    before: withMotion,
  })
  await projectOpen(page)
  await page.waitForSelector('.blocklyDraggable')

  /** Blocks alone on the ground, each so far from the palette and the upper edge. */
  const lay = async (...blocks: [block: object, x: number, y: number][]) => {
    // The positions count from the upper left corner of the visible part, in the workspace's
    // units, so a scroll left by an earlier step does not move them.
    await run(
      page,
      `workspace.clear()
      const { left, top } = workspace.getMetricsManager().getViewMetrics(true)
      for (const [block, x, y] of ${JSON.stringify(blocks)})
        Blockly.serialization.blocks.append(block, workspace).moveBy(left + x, top + y)`,
    )
    await drawn(page)
  }
  // Finds a block's own label as the place to take hold of it. The scope keeps out the labels of
  // blocks nested inside.
  const words = (opcode: string) =>
    placeOf(
      page,
      `workspace.getBlocksByType('${opcode}')[0].getSvgRoot().querySelector(':scope > .blocklyLabelField, :scope > g > text')`,
    )
  // Names the block and the input that hold this one, such as "operator_add NUM1", or gives null
  // when it lies free.
  const holder = (opcode: string) =>
    run(
      page,
      `const [held] = workspace.getBlocksByType('${opcode}')
      const parent = held.getParent()
      return parent && parent.type + ' ' + parent.getInputWithBlock(held)?.name`,
    )

  // Onto each hole of a nested block from the left, past the hole of the block around it, and onto that one.
  for (const [around, hole, inner, value, place, lands] of [
    ['looks_say', 'MESSAGE', sum, 'motion_xposition', 'NUM1', 'operator_add NUM1'],
    ['looks_say', 'MESSAGE', sum, 'motion_xposition', 'NUM2', 'operator_add NUM2'],
    ['looks_say', 'MESSAGE', sum, 'motion_xposition', '', 'looks_say MESSAGE'],
    ['control_if', 'CONDITION', empty, 'operator_not', 'OPERAND1', 'operator_or OPERAND1'],
  ] as const) {
    await lay([{ type: around, inputs: { [hole]: { block: inner } } }, 300, 200], [{ type: value }, 40, 200])
    const from = await words(value)
    // The way from the value's own joint to that of the hole, turned into screen pixels: 200 units
    // at a scale of 0.5 are 100 pixels. An empty place stands for the hole of the outer block.
    const way = await run<Point>(
      page,
      `const [held] = workspace.getBlocksByType('${value}')
      const { x, y } = workspace.getBlocksByType('${place ? inner.type : around}')[0].getInput('${place || hole}').connection
      const { x: left, y: middle } = held.outputConnection
      return { x: (x - left) * workspace.scale, y: (y - middle) * workspace.scale }`,
    )
    // For the outer hole the pull ends 30 pixels further left, away from the holes of the nested
    // block.
    const beside = place ? 0 : -30
    await drag(page, from, { x: from.x + way.x + beside, y: from.y + way.y })
    await expect.poll(() => holder(value), { message: `${value} on ${place || hole}` }).toBe(lands)
  }

  // A pull that changes nothing is no step: an undo takes back the edit before it, and what is undone can be redone.
  const rounded = { type: 'operator_round', inputs: { NUM: { block: { type: 'motion_xposition' } } } }
  const say = { type: 'looks_say', inputs: { MESSAGE: { block: rounded } } }
  for (const [what, opcode, from, x, y, isAlone] of [
    ['back from the stage', 'looks_show', 'workspace', -900, 0, false],
    ['out of a script to the stage', 'looks_hide', 'workspace', -900, 0, false],
    ['the first one alone to the stage', 'looks_show', 'workspace', -900, 0, true],
    ['a slip', 'looks_hide', 'workspace', 4, 3, false],
    ['a slip with a value alone', 'operator_round', 'workspace', 4, 3, true],
    ['a new one put back', 'motion_turnright', 'flyout', 30, 40, false],
  ] as const) {
    // Takes the block anew at each call, since the script stands 50 lower at the first pull than
    // at the second. Control makes the pull take one block without those that follow it.
    const pull = async () => {
      const block = await place(page, opcode, from)
      if (isAlone) await page.keyboard.down('Control')
      await drag(page, block, { x: block.x + x, y: block.y + y })
      await page.keyboard.up('Control')
      await drawn(page)
    }
    await lay([
      { type: 'looks_show', next: { block: { type: 'looks_hide', next: { block: say } } } },
      300,
      200,
    ])
    // With the history emptied, the move by 50 is the only step an undo can take back.
    await run(page, 'workspace.clearUndo()')
    const before = await words('looks_hide')
    // The move is in workspace units and this place in pixels, so the two agree at a scale of 1.
    const moved = { x: before.x, y: before.y + 50 }
    await run(page, 'workspace.getTopBlocks()[0].moveBy(0, 50)')
    await drawn(page)
    await pull()
    expect(await words('looks_hide'), what).toEqual(moved)
    // If the label stood at 300, the move put it at 350 and this undo brings it back to 300. Had
    // the pull left a step of its own, the undo would use itself up on that, and the label would
    // stay at 350.
    await control(page, 'z')
    await drawn(page)
    expect(await words('looks_hide'), what).toEqual(before)
    await pull()
    // A new step would have emptied the list of what can be redone, and the label could not return
    // to its moved place.
    await control(page, 'y')
    await drawn(page)
    expect(await words('looks_hide'), what).toEqual(moved)
  }

  // A name taken out of a signature and let go near the hat lies there.
  await lay([{ type: 'procedures_definition', inputs: { custom_block: jump } }, 300, 200])
  const name = await placeOf(
    page,
    `workspace.getBlocksByType('argument_reporter_string_number')[0].getSvgRoot().querySelector('text')`,
  )
  await drag(page, name, { x: name.x - 30, y: name.y + 20 })
  const loose = `return workspace.getTopBlocks().map(({ type }) => type)`
  await expect
    .poll(() => run(page, loose))
    .toEqual(['procedures_definition', 'argument_reporter_string_number'])

  // Under the palette lies a script, and its joint where the block is thrown away.
  const script = { type: 'looks_show', next: { block: { type: 'looks_hide' } } }
  await lay([script, 0, 200], [{ type: 'motion_movesteps', inputs: { STEPS: typed('9') } }, 300, 200])
  // The script begins at the left edge of the visible part, so scrolling by 150 pixels slides it
  // under the palette.
  await run(page, 'workspace.scroll(workspace.scrollX - 150, workspace.scrollY)')
  const step = await words('motion_movesteps')
  const hidden = await words('looks_hide')
  await drag(page, step, hidden)
  // The thrown block is gone with its number, and both blocks of the script are still there.
  await expect
    .poll(() => run(page, `return workspace.getAllBlocks().map(({ type }) => type)`))
    .toEqual(['looks_show', 'looks_hide'])
})
