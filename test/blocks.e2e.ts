/*
 * Drives a Blockly-based editor through a real browser page and checks the palette, the stage's
 * blocks, XML round trips and the copying of edits to a second workspace. Snippets of code travel
 * to the page as text through `run`, which puts `library`, `workspace`, `palette`, `flyout` and
 * `more` in their scope. Mouse helpers find a palette block's place on screen and drag it out. For
 * the round trips, XML documents are built from the rows of the block table, loaded by the page
 * and compared with what it gives back. Tests open a page of their own, but steps within one test
 * build on the blocks left by earlier steps.
 */
import { isDeepStrictEqual } from 'node:util'
import type { Page } from 'puppeteer-core'
import type { Arg, BlockRow, FieldArg } from '#common/blocks/row'
import { blockRow, blockRows } from '#common/blocks/table'
import { expect, picture, test } from '#test/harness/test'

/** Runs in the page, which offers its parts as `blocksPage`. */
const run = <T = unknown>(page: Page, code: string): Promise<T> =>
  page.evaluate(`(({ library, workspace, ...more }) => {
  const palette = workspace.getToolbox()
  workspace.getFlyout().drawWhile()
  const flyout = workspace.getFlyout().getWorkspace()
  ${code}
})(blocksPage)`) as Promise<T>

/**
 * The snippet becomes the body of an arrow function, so it has to say `return`; without it the
 * answer would be undefined.
 */
const selected = (page: Page) => run<string>(page, 'return palette.getSelectedCategoryId()')

/** The middle of a palette block's words, scrolled into view. */
async function paletteBlock(page: Page, opcode: string): Promise<{ x: number; y: number }> {
  // Scrolling comes first, because the rectangle is measured in screen pixels and would be stale
  // after it. The scroll leaves 100 units above the block, or stops at 0 for one near the top.
  // `:scope >` keeps to the block's own label, not that of a block inside it, and the point lies 4
  // pixels in from that label's top left corner.
  return run(
    page,
    `const block = flyout.getBlocksByType('${opcode}')[0]
    palette.setFlyoutScrollPos(Math.max(0, block.getRelativeToSurfaceXY().y - 100))
    const { x, y } = block.getSvgRoot().querySelector(':scope > .blocklyLabelField').getBoundingClientRect()
    return { x: x + 4, y: y + 4 }`,
  )
}

/**
 * The mouse first goes 60 pixels right and 2 down, nearly level, because Blockly takes the
 * direction of a drag in a scrolling flyout to tell pulling a block out from scrolling the list.
 * Both moves have steps between, so the page sees a drag and not one jump.
 */
async function dragOut(page: Page, opcode: string, to: { x: number; y: number }) {
  const from = await paletteBlock(page, opcode)
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  await page.mouse.move(from.x + 60, from.y + 2, { steps: 2 })
  await page.mouse.move(to.x, to.y, { steps: 3 })
  await page.mouse.up()
}

test('the palette offers its blocks and hands them out', async ({ open }) => {
  const page = await open('test/pages/blocks.html?target=s1')
  await page.waitForSelector('.blocklyToolboxCategory')
  const categories = await page.$$eval('.blocklyToolboxCategoryLabel', labels =>
    labels.map(label => label.textContent),
  )
  // Eleven names, compared in order, so a category that moves fails here as much as one that is
  // missing.
  expect(categories).toEqual('常用 事件 控制 运动 外观 声音 侦测 运算 定位 数据 我的积木'.split(' '))
  expect(await selected(page)).toBe('common')
  await picture(page, 'blocks-palette')

  // Scrolling moves the selected category, and a click on a category scrolls there.
  await page.mouse.move(200, 400)
  // At most 40 turns of the wheel, so a palette that doesn't scroll fails the next expectation
  // instead of hanging. The loop ends at the first change of category, which must be the
  // neighbour: a turn that skipped `events` would fail too.
  for (let turn = 0; turn < 40 && (await selected(page)) === 'common'; turn++)
    await page.mouse.wheel({ deltaY: 300 })
  expect(await selected(page)).toBe('events')
  // Index 3 is 运动, the category clicked next; it is brought into view within the category list
  // first.
  await page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('.blocklyToolboxCategory')][3]!.scrollIntoView(),
  )
  await page.click('.blocklyToolboxCategoryContainer#motion')
  // Two things must hold together: the palette stands within 2 units of the category's start, and
  // that category is the selected one. They are polled, since scrolling need not be over when the
  // click returns.
  const atMotion =
    'return Math.abs(palette.getCategoryScrollOffset()) < 2 && palette.getSelectedCategoryId() === "motion"'
  await expect.poll(() => run(page, atMotion)).toBe(true)

  // Two blocks dragged out together snap, with ids of their own.
  await dragOut(page, 'event_whenflagclicked', { x: 700, y: 200 })
  // Let go 4 pixels right of and 50 below the first block's drop point, so close but not exactly
  // in place: the connection has to pull it in.
  await dragOut(page, 'motion_movesteps', { x: 704, y: 250 })
  const [script] = await run<object[]>(page, 'return more.scripts(library.Xml.workspaceToDom(workspace))')
  // `toMatchObject` ignores keys that aren't named here, such as the ids of the two blocks. The
  // number's shadow must have an id of "shadow " and at least one more character.
  expect(script).toMatchObject({
    type: 'event_whenflagclicked',
    inputs: {
      next: [
        {
          type: 'motion_movesteps',
          inputs: {
            STEPS: [
              { type: 'math_number', id: expect.stringMatching(/^shadow ./), fields: { NUM: ['50', ''] } },
            ],
          },
        },
      ],
    },
  })
  // Blocks in the workspace, shadows included, are looked up by id in the flyout. A single hit
  // would mean that a dragged block kept its palette id, and lookups by id could then mean either
  // of two blocks.
  expect(
    await run(page, 'return workspace.getAllBlocks().filter(block => flyout.getBlockById(block.id)).length'),
  ).toBe(0)
  // The flyout belongs to the palette and has to stay open after a drag, where Blockly's own may
  // close itself.
  expect(await run(page, 'return workspace.getFlyout().isVisible()')).toBe(true)

  // The box beside a reporter tells the page.
  await paletteBlock(page, 'motion_xposition')
  // The call before this is made for its scrolling alone; its point is not used. The box's id
  // begins with `s1`, the target named in the page's address.
  await page.click('.blockMonitorBox[data-id=s1_xposition]')
  // The whole list is compared, so the drags before must have left nothing in it, and one click
  // must tell the page once.
  await expect.poll(() => run(page, 'return more.heard')).toEqual([['checkbox', true, 's1_xposition']])
  await picture(page, 'blocks-dragged')

  // Another sprite's palette stays where it was, with that sprite's monitors.
  const offset = await run<number>(page, 'return palette.getCategoryScrollOffset()')
  // The offset is read before the toolbox is replaced and compared afterwards. With 0 digits
  // `toBeCloseTo` allows a difference below 0.5, so rounding passes but a jump back to the
  // category's start does not, unless the palette stood there already.
  await run(page, 'workspace.updateToolbox(more.makeToolboxXml(false, "s2"))')
  expect(
    await run(page, 'return !!flyout.getBlockById("s2_xposition") && !flyout.getBlockById("s1_xposition")'),
  ).toBe(true)
  expect(await selected(page)).toBe('motion')
  expect(await run(page, 'return palette.getCategoryScrollOffset()')).toBeCloseTo(offset, 0)

  // The first message is a variable as soon as a block uses it.
  const messages = `return workspace.getVariableMap().getVariablesOfType('broadcast_msg').map(message => message.getName())`
  // Merely showing the palette's message block must not make a variable. The list is empty here
  // and has one entry once `createBlock` has put a copy of that block in the workspace.
  expect(await run(page, messages)).toEqual([])
  await run(
    page,
    `workspace.getFlyout().createBlock(flyout.getBlocksByType('event_whenbroadcastreceived')[0])`,
  )
  expect(await run(page, messages)).toEqual(['消息1'])
})

test('the stage has blocks of its own, in English too', async ({ open }) => {
  const page = await open('test/pages/blocks.html?stage&locale=en')
  // The flyout's contents mix blocks with labels and gaps. The cut starts three items before the
  // 'Looks' label, names items by type or text, drops those with neither, and keeps five. If the
  // label were missing, `place` would be -1 and the cut would take the last four items, which
  // can't match the five expected.
  const opcodes = `const blocks = workspace.getFlyout().getContents().map(item => item.getElement())
    const place = blocks.findIndex(block => block.getButtonText?.() === 'Looks')
    const shown = blocks.slice(place - 3).map(block => block.type ?? block.getButtonText?.()).filter(Boolean)
    return shown.slice(0, 5)`
  expect(await run(page, opcodes)).toEqual([
    'Stage selected: no motion blocks',
    'Looks',
    'looks_subtitleforsecs',
    'looks_subtitle',
    'looks_subtitle2hide',
  ])
  // The same page changes from the stage to a sprite, whose palette does have motion blocks. The
  // block's words prove that the language outlives the new toolbox.
  await run(page, 'workspace.updateToolbox(more.makeToolboxXml(false, "s1"))')
  const words = 'return flyout.getBlocksByType("motion_movesteps")[0].toString()'
  expect(await run(page, words)).toBe('move 50 steps')
})

/**
 * One variable of each type used by the fields below, with an id made from the type: 'list' gives
 * `v-list`, named 某list. The empty type gives `v-` and 某.
 */
const variables = ['', 'list', 'broadcast_msg', 'cloud_variable', 'cloud_list']
  .map(kind => `<variable type="${kind}" id="v-${kind}">某${kind}</variable>`)
  .join('')

/**
 * A variable field names the same id, type and name as the declarations above, so it finds its
 * variable there. If the two templates drifted apart, the field would point to a variable that the
 * document doesn't declare.
 */
function fieldXml(field: FieldArg): string {
  const { field: name, kind, variable } = field
  if (variable !== undefined)
    return `<field name="${name}" id="v-${variable}" variabletype="${variable}">某${variable}</field>`
  // Some values are awkward on purpose of the comparison: '012.50' would become 12.5 if it were
  // tidied as a number, and the angle is negative.
  const values: Partial<Record<FieldArg['kind'], string>> = {
    number: '012.50',
    angle: '-37',
    colour: '#12ab9f',
    matrix: '1111100000111110000011111',
    note: '72',
    'number dropdown': 'last',
  }
  // The first that exists wins: the value for the kind, then the last option's value, then plain
  // words. `??` lets an empty option value stand, where `||` would pass over it. A `<` has to be
  // escaped, or it would open a tag in the XML.
  return `<field name="${name}">${values[kind] ?? field.options?.at(-1)?.value.replace('<', '&lt;') ?? '一只小猫'}</field>`
}

/**
 * Shared by the documents of the whole run, so no two generated blocks have the same id, even
 * across documents.
 */
let ids = 0
/**
 * Fills each argument of a row and calls itself for the blocks inside, until it meets rows without
 * inputs. The id is taken before the arguments are filled, so an outer block has a lower number
 * than its inner ones.
 */
function blockXml(row: BlockRow, tag = 'block'): string {
  const inside = (arg: Arg): string => {
    if ('field' in arg) return fieldXml(arg)
    if ('stack' in arg) return `<value name="${arg.stack}">${blockXml(blockRow('looks_show'))}</value>`
    if ('image' in arg) return ''
    if (arg.input === 'custom_block')
      return `<value name="custom_block">${blockXml(blockRow('procedures_prototype'), 'shadow')}</value>`
    // An ordinary input gets a real block, and its shadow beside it where the row names one. The
    // round trip then also covers a shadow hidden under a block. Inputs with a `check` get
    // `sensing_mousedown`, the others `sensing_mousex`.
    const shadow = arg.shadow ? blockXml(blockRow(arg.shadow)!, 'shadow') : ''
    return `<value name="${arg.input}">${blockXml(blockRow(arg.check ? 'sensing_mousedown' : 'sensing_mousex'))}${shadow}</value>`
  }
  // The definition has no mutation of its own: it holds a prototype in `custom_block`, and that
  // shadow carries it.
  const mutation = row.opcode.startsWith('procedures_') && row.opcode !== 'procedures_definition'
  return `<${tag} type="${row.opcode}" id="b${++ids}">${mutation ? '<mutation proccode="跳 高" argumentids="[]" warp="false"/>' : ''}${row.args.map(inside).join('')}</${tag}>`
}

/** A shadow stands in an input that takes any reporter. */
function documentOf(row: BlockRow): string {
  // Blockly refuses a shadow at the top of a document, so such a row is put in the INDEX input of
  // a list block. Rows of procedures go the plain way even if they are shadows.
  const block =
    row.shadow && !row.opcode.startsWith('procedures_')
      ? `<block type="data_itemoflist_cloud" id="b${++ids}"><field name="CLOUD_LIST" id="v-cloud_list" variabletype="cloud_list">某cloud_list</field><value name="INDEX">${blockXml(row, 'shadow')}</value></block>`
      : blockXml(row)
  return `<xml><variables>${variables}</variables>${block}</xml>`
}

test('every block draws, and a document comes back as it was', async ({ open }) => {
  const page = await open('test/pages/blocks.html')
  const trips = async (documents: string[]) =>
    page.evaluate(
      `(async () => { const results = []; for (const text of ${JSON.stringify(documents)}) results.push(await blocksPage.roundTrip(text)); return results })()`,
    ) as Promise<{ given: unknown; kept: unknown; drawn: boolean; texts: string[] }[]>
  // The prototype isn't lost: it is tested inside the row of `procedures_definition`, which holds
  // it as a shadow.
  const rows = blockRows.filter(row => row.opcode !== 'procedures_prototype')
  const results = await trips(rows.map(documentOf))
  // The page works through the documents one after another, so results keep the order of `rows`
  // and the index finds the opcode to name in a failure.
  for (const [index, { given, kept, drawn }] of results.entries()) {
    expect(kept, rows[index]!.opcode).toEqual(given)
    expect(drawn, rows[index]!.opcode).toBe(true)
  }

  const unlisted = '<field name="TO">已删除的角色</field>'
  const odd = await trips([
    // A block that the page has added.
    '<xml><block type="machine_start" id="m1"><field name="speed">120</field><statement name="SUBSTACK"><block type="looks_show" id="m2"/></statement></block></xml>',
    // An opcode nobody knows, with a script, a reporter and a list.
    `<xml><variables>${variables}</variables><block type="laser_fire" id="u1"><field name="LIST" id="v-list" variabletype="list">某list</field><field name="MODE">快</field><value name="POWER"><block type="laser_power" id="u2"/><shadow type="math_number" id="u3"><field name="NUM">3</field></shadow></value><value name="SUBSTACK"><block type="looks_show" id="u4"/></value><next><block type="laser_off" id="u5"/></next></block></xml>`,
    `<xml><block type="motion_goto" id="g1"><value name="TO"><shadow type="motion_goto_menu" id="g2">${unlisted}</shadow></value></block></xml>`,
    '<xml><block type="motion_setx" id="x1"><value name="X"><shadow type="math_number" id="x2"><field name="NUM"></field></shadow></value></block></xml>',
    '<xml><variables><variable type="" id="a">score</variable><variable type="" id="b">SCORE</variable></variables><block type="data_showvariable" id="s1"><field name="VARIABLE" id="b" variabletype="">SCORE</field><next><block type="data_showvariable" id="s2"><field name="VARIABLE" id="a" variabletype="">score</field></block></next></block></xml>',
  ])
  // Among these are an empty number, which must not turn into 0, and two variables that differ in
  // case alone. Blockly compares variable names without regard to case, so merging `score` and
  // `SCORE` would show as a changed id.
  for (const { given, kept } of odd) expect(kept).toEqual(given)
  expect(odd[0]!.texts).toEqual(expect.arrayContaining(['机器', '以', '120', '开动', '显示']))
  expect(odd[2]!.texts).toContain('已删除的角色')

  // What blocks do as they are changed.
  await trips([
    `<xml><block type="sensing_of" id="of"><value name="OBJECT"><shadow type="sensing_of_object_menu"><field name="OBJECT">_stage_</field></shadow></value></block><block type="control_stop" id="stop"><mutation hasnext="true"/><field name="STOP_OPTION">other scripts in sprite</field><next><block type="looks_show" id="show"/></next></block>
    <block type="procedures_definition"><value name="custom_block"><shadow type="procedures_prototype" id="jump"><mutation proccode="跳 %s" argumentids="[&quot;a&quot;]" argumentnames="[&quot;高度&quot;]" argumentdefaults="damaged" warp="false"/></shadow></value></block></xml>`,
  ])
  // Works on the blocks of the last trip, found by the ids written there, so no other document may
  // be loaded in between. The prototype's `argumentdefaults` isn't JSON, yet its input `a` must
  // exist, or reading `.connection` would throw.
  const changes = await run(
    page,
    `const of = workspace.getBlockById('of'), stop = workspace.getBlockById('stop'), show = workspace.getBlockById('show')
    const before = [of.getField('PROPERTY').getOptions().map(option => option[1]), show.getParent()?.id]
    of.getInputTargetBlock('OBJECT').setFieldValue('小狗', 'OBJECT')
    stop.setFieldValue('all', 'STOP_OPTION')
    const place = workspace.getBlockById('jump').getInput('a').connection
    const droppable = workspace.connectionChecker.canConnect(of.outputConnection, place, true, 1000)
    return [...before, show.getParent()?.id ?? null, droppable]`,
  )
  // `show` hangs below `stop` until the option becomes 'all', which ends the script and lets go of
  // what follows. The last value says that a reporter can't be dropped into the prototype's input;
  // the distance of 1000 keeps remoteness from being the reason.
  expect(changes).toEqual([['backdrop #', 'backdrop name', 'volume'], 'stop', null, false])
  const property = `return workspace.getBlockById('of').getFieldValue('PROPERTY')`
  // The property has to change by itself once the object is a sprite and no longer the stage. It
  // is polled, because this need not happen in the same turn as the change.
  await expect.poll(() => run(page, property), { timeout: 10_000 }).toBe('x position')
  await picture(page, 'blocks-odd')
})

test('a second workspace repeats every edit', async ({ open }) => {
  const page = await open('test/pages/blocks.html')
  // An event brings either a block's id or an object. For an id the whole script around the block
  // is written out and merged into the copy; if the block is gone, the id itself is tried. Passing
  // through text lets nothing cross that XML can't carry. Of the objects `delBlock` alone acts,
  // and as they return early they don't appear in `told`.
  await page.evaluate(`(() => {
    const { library, workspace } = blocksPage
    const area = document.body.appendChild(document.createElement('div'))
    area.style.height = '300px'
    const copy = library.inject(area, { toolbox: null, scrollbars: true })
    const told = []
    library.synBlockly = ({ eventType, data }) => {
      if (typeof data === 'object') {
        if (eventType === 'delBlock') copy.getBlockById(data.id)?.dispose(data.healStack, data.animate)
        return
      }
      told.push(eventType)
      const top = workspace.getBlockById(data)?.getRootBlock().id ?? data
      const script = library.Xml.BlockStackToDom(workspace, top)
      if (script) library.Xml.domChangeToWorkspace(library.Xml.textToDom(library.Xml.domToText(script)), copy)
    }
    Object.assign(blocksPage, { copy, told })
  })()`)
  // Scripts are compared as XML text, ids included, and sorted, because the two workspaces may
  // list their top blocks in different orders.
  const same = () =>
    run<[string[], string[]]>(
      page,
      `const scripts = of => of.getTopBlocks().map(({ id }) => library.Xml.domToText(library.Xml.BlockStackToDom(of, id))).sort()
      return [scripts(workspace), scripts(more.copy)]`,
    )
  // Waits until both sides agree, then gives the number of scripts, so callers can also tell
  // whether blocks hang together.
  const repeated = async () => {
    await expect.poll(same).toSatisfy(([own, copied]) => isDeepStrictEqual(own, copied))
    return (await same())[0].length
  }
  await dragOut(page, 'event_whenflagclicked', { x: 700, y: 200 })
  await dragOut(page, 'motion_movesteps', { x: 704, y: 250 })
  await dragOut(page, 'motion_turnright', { x: 704, y: 300 })
  expect(await repeated()).toBe(1)
  const steps = (change: string) =>
    run(page, `const [steps] = workspace.getBlocksByType('motion_movesteps'); ${change}`)
  await steps("steps.getInputTargetBlock('STEPS').setFieldValue('7', 'NUM')")
  await steps("steps.setCommentText('走')")
  await repeated()
  // The middle block of three goes. One script must remain, so the hat and the turn have joined
  // again; left apart they would count as two.
  await steps('steps.checkAndDelete()')
  expect(await repeated()).toBe(1)
  // `false` means undo, not redo. The block that comes back has to reach the copy as well.
  await run(page, 'workspace.undo(false)')
  await repeated()
  expect(await run(page, 'return more.told')).toEqual(
    expect.arrayContaining(['startBlockDrag', 'endBlockDrag', 'moveBlock', 'changeBlock', 'duplicateBlock']),
  )
})
