/*
 * Plays at random on a block editor with synthetic pointer, wheel and key events, and checks after
 * each gesture that the blocks on the screen still match the program in the virtual machine.
 * `playAtRandom` first puts `childsPull` on the page's global object, then sends `randomHand` over
 * to run there, which is why its helpers are nested in it. Its loop lists the reachable points
 * with `places`, lets `gesture` choose and act, and has `compare` read both sides. Page errors,
 * pulls and comparisons write to one shared list of faults, and a single entry there ends the
 * loop. All choices draw on one seeded state.
 */
import type { Page } from 'puppeteer-core'
import { type Ide, withMotion } from './blocks'
import { childsPull } from './childs-pull'

/** Nobody looks at the page: nothing waits for the screen. */
export async function withoutFrames(page: Page): Promise<void> {
  await withMotion(page)
  // Works only on documents loaded after this call, so it has to come before the page is opened.
  // The handles are timer ids now, hence `clearTimeout` for cancelling.
  await page.evaluateOnNewDocument(() => {
    globalThis.requestAnimationFrame = draw => setTimeout(() => draw(performance.now())) as unknown as number
    globalThis.cancelAnimationFrame = clearTimeout
  })
}

/** What a random hand has done, and what was wrong after the last gesture. */
export interface HandReport {
  /**
   * One line for each turn of the loop, in order. When there are faults, the last line is the
   * gesture they followed.
   */
  gestures: string[]
  faults: string[]
}

/** Lets a random hand loose on the blocks of an IDE. */
export async function playAtRandom(
  ide: Ide,
  seed: number,
  seconds: number,
  isWatched = false,
): Promise<HandReport> {
  // Goes over as source text, because a function cannot be passed as an argument. It must come
  // before the next call, since `randomHand` reads the global as it starts.
  await ide.evaluate(`globalThis.childsPull = ${childsPull}`)
  // Only the function's own source reaches the page: at run time nothing in it may refer to this
  // module's imports or constants. Types may, as they are gone by then.
  return ide.evaluate(randomHand, seed, seconds, isWatched)
}

/**
 * Runs in the page of a block IDE: presses, drags, types and undoes at random, the same for the same seed, until the
 * time is over or blocks and program differ. In a page that watches it goes to all tabs, adds, restores and shares what
 * the lists hold, and now and then waits until `differences` finds none.
 */
async function randomHand(seed: number, seconds: number, isWatched = false): Promise<HandReport> {
  // What a point can be used for. One block may be listed under several kinds: a reporter is there
  // as `block`, as `reporter` and through its fields.
  type Kind =
    | 'block'
    | 'reporter'
    | 'argument'
    | 'field'
    | 'palette'
    | 'button'
    | 'tile'
    | 'menu'
    | 'dialog'
    | 'name'
    | 'stage'
    | 'tab'
    | 'ground'
  // In window coordinates, as `elementFromPoint` and the events take them.
  interface Point {
    x: number
    y: number
  }
  interface Place extends Point {
    kind: Kind
    what: string
    /** Of a block. */
    id?: string
  }
  // biome-ignore lint/suspicious/noExplicitAny: the page's own objects, which have no types here
  const { store, Blockly } = globalThis as any
  const { childsPull: pullAsChild } = globalThis as unknown as { childsPull: typeof childsPull }
  const { vm, workspace: area } = store.getState().scratchGui
  // biome-ignore lint/suspicious/noExplicitAny: see above
  const workspace: any = area.workspace
  // In milliseconds. In `soon` a parameter of the same name hides it, so whoever wants this long
  // wait there has to pass it.
  const patience = 30_000
  let state = seed
  const random = (below: number) => {
    // `Math.imul` keeps the low 32 bits exact, and `>>> 0` makes them unsigned. Seed 0 gives the
    // state 1013904223, which is 0.236 of 2 ** 32, so `random(21)` returns 4. Each call moves the
    // state on: one more or one less changes all later choices of a seed.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return Math.floor((state / 2 ** 32) * below)
  }
  // An empty list gives undefined in spite of the type, so callers have to provide for it. An
  // entry that stands twice in a list is twice as likely.
  const one = <T>(some: readonly T[]): T => some[random(some.length)]!
  // The timer is set from within a frame, so frame callbacks requested earlier have run when this
  // resolves.
  const turn = () => new Promise(done => requestAnimationFrame(() => setTimeout(done)))

  const faults: string[] = []
  const hearError = (event: ErrorEvent | PromiseRejectionEvent) => {
    // A rejection may carry any value, and an error event may carry null. Whatever has no stack is
    // turned into text, so it still counts as a fault.
    const error = 'reason' in event ? event.reason : event.error
    faults.push(String(error?.stack ?? error))
  }
  addEventListener('error', hearError)
  addEventListener('unhandledrejection', hearError)

  // biome-ignore lint/suspicious/noExplicitAny: see above
  const shownBlocks = (): any[] =>
    // biome-ignore lint/suspicious/noExplicitAny: see above
    workspace.getAllBlocks(false).filter((block: any) => !block.isInsertionMarker())

  // The part of a stored block that is read here. All links are ids; an input whose shadow is not
  // covered has the same id as `block` and as `shadow`.
  interface BlockRecord {
    id: string
    opcode: string
    shadow: boolean
    parent: string | null
    next: string | null
    inputs: Record<string, { block: string | null; shadow: string | null }>
  }

  /** Blocks of any sprite's program that have lost their place, or share it with others. */
  function misplaced(): string[] {
    // The first pass notes who holds each id through an input or as `next`. The later ones set
    // this against the `parent` each block names and against the blocks that exist.
    const found: string[] = []
    for (const { isOriginal, blocks, sprite } of vm.runtime.targets) {
      // Clones share the blocks of their original and would only repeat its findings.
      if (!isOriginal) continue
      const records: BlockRecord[] = Object.values(blocks._blocks)
      const holders = new Map<string, string>()
      for (const { id, next, inputs } of records) {
        for (const { block, shadow } of Object.values(inputs)) {
          if (block) holders.set(block, id)
          if (shadow) holders.set(shadow, id)
          // A shadow in `block` has to be the input's own `shadow`. With another id there, or
          // null, the input has two values.
          if (block !== shadow && blocks.getBlock(block)?.shadow)
            found.push(`${sprite.name}: an input of ${id} has two values`)
        }
        if (next) holders.set(next, id)
      }
      // A top block has no holder, which becomes null here to match its stored parent.
      for (const { id, opcode, parent } of records)
        if ((holders.get(id) ?? null) !== parent)
          found.push(`${sprite.name}: ${opcode} ${id} is held by ${holders.get(id)}, not by ${parent}`)
      // An id that is held but has no record does not come up in the loop above, so the holders
      // are gone through as well.
      for (const [id, holder] of holders)
        if (!blocks.getBlock(id)) found.push(`${sprite.name}: ${holder} holds ${id}, which is gone`)
    }
    return found
  }

  /** What differs between the scripts on the screen and the program. */
  function compare(): string[] {
    const found = misplaced()
    // The gesture is over by now, so no drag may be left. Blockly's events must be on again, or
    // later edits would not reach the program.
    if (workspace.isDragging()) found.push('something is still being dragged')
    if (!Blockly.Events.isEnabled()) found.push('edits are no longer told')
    const { blocks, comments } = vm.editingTarget
    // Collects the ids on the screen for the check in the other direction at the end.
    const known = new Set<string>()
    for (const block of shownBlocks()) {
      known.add(block.id)
      const record = blocks.getBlock(block.id)
      const name = `${block.type} ${block.id}`
      if (!record) {
        found.push(`the program lacks ${name}`)
        continue
      }
      // Null, undefined and an empty string count as the same, since a missing parent is undefined
      // on the screen and null in the program. Numbers are compared as text.
      const differ = (what: string, here: unknown, there: unknown) => {
        if (String(here ?? '') !== String(there ?? ''))
          found.push(`${name}, ${what}: ${here}, the program has ${there}`)
      }
      differ('parent', block.getParent()?.id, record.parent)
      differ('next', block.getNextBlock()?.id, record.next)
      // Inputs that only lay out the block have no connection and nothing to compare.
      for (const { name, connection } of block.inputList)
        if (connection) differ(name, connection.targetBlock()?.id, record.inputs[name]?.block)
      for (const field of block.getFields()) {
        if (!field.name || !field.SERIALIZABLE) continue
        const kept = record.fields[field.name]
        const isVariable = field.referencesVariables()
        // On the screen the value of a variable field is the variable's id, which the record keeps
        // apart from `value`.
        differ(field.name, field.getValue(), isVariable ? kept?.id : kept?.value)
        // Equal ids are not enough: both sides could name a variable that is gone.
        const isKnown = (id: string) =>
          vm.editingTarget.lookupVariableById(id) ??
          vm.runtime.getCloudVarManager().lookupCloudVariableById(id)
        if (isVariable && !isKnown(field.getValue()))
          found.push(`the program lacks the variable ${field.getText()} of ${name}`)
      }
      const { x, y } = block.getRelativeToSurfaceXY()
      // Only top blocks are compared by place, as the others follow their parent. A distance of up
      // to 2 passes: 1 off both ways is 1.41 and fine, 1.5 both ways is 2.12 and a fault.
      if (!block.getParent()) {
        if (Math.hypot(x - record.x, y - record.y) > 2)
          found.push(`${name} stands at ${x}, ${y}, the program has ${record.x}, ${record.y}`)
      }
      const comment = block.getIcon('comment')
      const notes = Object.values(comments) as { blockId: string; text: string; x: number; y: number }[]
      const note = notes.find(({ blockId }) => blockId === block.id)
      // An open bubble's text box goes before the text of the icon. An emptied box counts as
      // empty, because `??` passes over null and undefined only.
      const line = comment?.getBubble()?.getEditor().getDom().querySelector('textarea')
      differ('comment', line?.value ?? comment?.getText(), note?.text)
      const place = comment?.bubbleIsVisible() && comment.getBubbleLocation()
      if (place && note && Math.hypot(place.x - note.x, place.y - note.y) > 2)
        found.push(
          `the comment of ${name} is at ${place.x}, ${place.y}, the program has ${note.x}, ${note.y}`,
        )
    }
    // A shadow under another block stays in the program while the screen shows none, so shadows
    // are only asked for a parent. All other records need a block on the screen.
    for (const { id, opcode, shadow, parent } of Object.values<BlockRecord>(blocks._blocks))
      if (shadow ? !parent : !known.has(id)) found.push(`the program still has ${opcode} ${id}`)
    return found
  }

  function places(): Place[] {
    // Made anew for each gesture, since the last one may have moved anything. The points hold for
    // one gesture only.
    const found: Place[] = []
    const add = (kind: Kind, element: Element | null, what: string | null = '', id = '') => {
      // A missing element measures 0 and is dropped below, like one whose point is outside the
      // window. A label 40 wide at x = 100 is taken at 106, one 8 wide at 104.
      const { x, y, width, height } = element?.getBoundingClientRect() ?? new DOMRect()
      // Near the left edge, where blocks join.
      const place = { kind, what: what ?? '', id, x: x + Math.min(width / 2, 6), y: y + height / 2 }
      if (width && place.x > 0 && place.y > 0 && place.x < innerWidth && place.y < innerHeight)
        found.push(place)
    }
    const all = (selector: string) => document.querySelectorAll(selector)
    // biome-ignore lint/suspicious/noExplicitAny: see above
    const words = (block: any) =>
      block.getSvgRoot().querySelector(':scope > .blocklyLabelField, :scope > g > text')
    for (const block of shownBlocks()) {
      // Held by a label of its own, as nested blocks may cover the rest. Where `words` finds none,
      // the block is not listed.
      if (!block.isShadow()) add('block', words(block), block.type, block.id)
      if (block.getParent()?.type === 'procedures_prototype') add('argument', words(block), block.type)
      if (!block.isShadow() && block.outputConnection) add('reporter', words(block), block.type)
      for (const field of block.getFields())
        if (field.EDITABLE) add('field', field.getSvgRoot() ?? block.getSvgRoot(), block.type)
    }
    // The palette's right edge divides the area: entries of the palette count left of it, the
    // points on the ground lie right of it.
    const { right } = workspace.getFlyout().getClientRect()
    for (const block of workspace.getFlyout().getWorkspace().getTopBlocks())
      add('palette', words(block), block.type)
    for (const button of all('.blocklyFlyoutButton, .blocklyFlyoutLabel, .blockMonitorBox'))
      add('button', button, button.textContent)
    for (const tile of all('button[aria-pressed]'))
      if (tile.querySelector('img, canvas')) add('tile', tile, tile.textContent)
    for (const button of all('[aria-label=运行], [aria-label=停止]')) add('stage', button, button.ariaLabel)
    for (const line of all('.blocklyBubble textarea')) add('field', line, 'comment')
    if (isWatched) for (const tab of all('[role=tab]')) add('tab', tab, tab.textContent)
    const menus =
      '.blocklyMenuItem, .blockNumberMenu button, .blockPiano button, body > [class*=menu] > button'
    for (const item of all(menus)) add('menu', item, item.textContent)
    for (const button of all('[role=dialog] button')) add('dialog', button, button.textContent)
    for (const line of all('[role=dialog] input[type=text]')) add('name', line)
    const ground = workspace.getInjectionDiv().getBoundingClientRect()
    // Nine points on a grid. With the palette ending at 300 and the area at 1100 they stand at x =
    // 460, 700 and 940. The filter below lets them all through, so `gesture` can rely on having a
    // ground.
    for (const across of [0.2, 0.5, 0.8])
      for (const down of [0.2, 0.5, 0.8])
        found.push({
          kind: 'ground',
          what: '',
          x: right + (ground.right - right) * across,
          y: ground.top + ground.height * down,
        })
    found.push({ kind: 'stage', what: '', x: 150, y: 200 })
    // What is scrolled out of the blocks area lies under buttons, which lead out of the page.
    const isAmongBlocks = ({ x, y }: Place) =>
      x > ground.left && x < ground.right && y > ground.top && y < ground.bottom
    return found.filter(place => {
      const { kind, x } = place
      if (kind === 'palette' || kind === 'button') return x < right && isAmongBlocks(place)
      // What is scrolled out of a menu lies over the project's name, which would have the keys then.
      if (kind === 'menu') return document.elementFromPoint(x, place.y)?.closest(menus)
      // Tiles, tabs, dialogs and the stage lie outside the blocks area and pass as they are.
      return !['block', 'reporter', 'argument', 'field'].includes(kind) || isAmongBlocks(place)
    })
  }

  // Where the button last went down. A click follows only if it comes up on the same element.
  let pressed: Element | null = null
  function point(type: 'down' | 'move' | 'up', { x, y }: Point, button = 0, ctrlKey = false) {
    // Whatever lies on top gets the event, as with a real mouse. Outside the window there is no
    // element, and the body takes it.
    const target = document.elementFromPoint(x, y) ?? document.body
    // `buttons` is a mask of what is held: 1 is the left button, 2 the right, 0 none. A move
    // without a `button` counts as one with the left held, so it belongs between a down and an up.
    const held = type === 'up' ? 0 : button === 2 ? 2 : 1
    const common = { bubbles: true, cancelable: true, composed: true, clientX: x, clientY: y, ctrlKey }
    const init = { ...common, button: type === 'move' ? -1 : button, buttons: held, view: window }
    const pointer = { ...init, pointerId: 1, pointerType: 'mouse', isPrimary: true }
    // `dispatchEvent` returns false once a listener has prevented the default. A `pointerdown`
    // treated so gets no `mousedown` and leaves the focus alone; moves and releases are sent both
    // ways regardless.
    const isFree = target.dispatchEvent(new PointerEvent(`pointer${type}`, pointer))
    const goesOn =
      !isFree && type === 'down' ? false : target.dispatchEvent(new MouseEvent(`mouse${type}`, init))
    if (type === 'down') {
      pressed = target
      // The browser does not move the focus for events made by a script, so it is done by hand: to
      // the nearest element that can take it, or away from the active one.
      const focused = target.closest<HTMLElement>('input, textarea, button, [tabindex]')
      if (goesOn && focused) focused.focus()
      else if (goesOn) (document.activeElement as HTMLElement | null)?.blur()
      if (button === 2) target.dispatchEvent(new MouseEvent('contextmenu', init))
    }
    if (type === 'up' && button === 0 && pressed === target)
      target.dispatchEvent(new MouseEvent('click', { ...init, detail: 1 }))
  }

  function click(at: Place, button = 0) {
    point('down', at, button)
    point('up', at, button)
  }

  /** What is pressed already. */
  async function drag(from: Place, to: Point) {
    point('move', { x: from.x + 12, y: from.y + 1 })
    // Without the pauses all events of a drag come in one task, before the page can run a frame or
    // a timer. The chance makes both kinds of drag occur.
    if (random(2)) await turn()
    point('move', { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 })
    point('move', to)
    if (random(2)) await turn()
    point('up', to)
  }

  const codes: Record<string, number> = { Enter: 13, Escape: 27, Delete: 46, Tab: 9 }
  function press(key: string, ctrlKey = false) {
    // For a letter the code is that of its capital, so `z` gives 90. Named keys need an entry in
    // `codes`: `Enter` would otherwise give 69, the code of E.
    const keyCode = codes[key] ?? key.toUpperCase().charCodeAt(0)
    const init = { key, keyCode, ctrlKey, bubbles: true, cancelable: true, composed: true }
    const target = document.activeElement ?? document.body
    const isFree = target.dispatchEvent(new KeyboardEvent('keydown', init))
    // An Enter made by a script submits no form. This does it, unless a listener has prevented the
    // key.
    if (isFree && key === 'Enter' && target instanceof HTMLInputElement) target.form?.requestSubmit()
    target.dispatchEvent(new KeyboardEvent('keyup', init))
  }

  /** Of those behind another tab a child sees none. */
  const buttons = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter(button => button.checkVisibility())
  async function soon<T>(find: () => T | undefined, patience = 3000): Promise<T | undefined> {
    const end = Date.now() + patience
    // Looks at once and then every 100 ms. When time is up it returns the last result instead of
    // throwing, so callers must expect nothing found.
    for (let found = find(); ; found = find()) {
      if (found || Date.now() > end) return found
      await new Promise(done => setTimeout(done, 100))
    }
  }

  /** Types another place or size, or hides and shows. */
  function changeSprite(): string {
    const fields = buttons('label input').filter(({ parentElement }) =>
      /^(x|y|大小):/.test(parentElement!.textContent),
    )
    const control = one([...fields, ...buttons('[aria-label=隐藏角色], [aria-label=显示角色]')])
    if (control instanceof HTMLInputElement) {
      control.focus()
      control.select()
      // Replaces the selected text and raises the input events that typing would. Setting `value`
      // would raise none.
      document.execCommand('insertText', false, String(random(200)))
      control.blur()
    } else control?.click()
    return `change the sprite: ${control?.ariaLabel ?? control?.parentElement?.textContent}`
  }

  /** Takes back what was done to a sprite, or brings back what was deleted. */
  async function takeBack(): Promise<string> {
    const menu = buttons('header button').find(({ textContent }) => textContent === '编辑')!
    menu.click()
    await turn()
    const entries = buttons('[role=menuitem]:not([aria-disabled=true])')
    const entry = one(entries.filter(({ textContent }) => /^(撤销|恢复)/.test(textContent)))
    entry?.click()
    await turn()
    // If there was nothing to take back, no entry was pressed and the menu is still open. It is
    // closed so that the next gesture starts without it.
    if (menu.ariaExpanded === 'true') menu.click()
    return `edit menu: ${entry?.textContent}`
  }

  /** Adds a costume, a backdrop or a sound in any way but by camera and microphone. */
  async function add(): Promise<string> {
    const ways = ['空白画布', '从素材库选', '上传造型', '上传背景']
    // Labels are matched by their beginning. Only the ways listed count, which keeps camera and
    // microphone out.
    const way = one(
      buttons('button[aria-label]').filter(({ ariaLabel }) => ways.some(way => ariaLabel!.startsWith(way))),
    )
    if (!way) return 'add nothing'
    const { ariaLabel: name } = way
    if (name!.startsWith('上传')) {
      const canvas = document.createElement('canvas')
      Object.assign(canvas, { width: 50 + random(300), height: 50 + random(300) })
      const context = canvas.getContext('2d')!
      context.fillStyle = `hsl(${random(360)} 90% 50%)`
      context.fillRect(0, 0, canvas.width, canvas.height / 2)
      const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="90" height="${50 + random(99)}"><circle cx="40" cy="40" r="${9 + random(30)}" fill="red"/></svg>`
      const photo = await new Promise<Blob | null>(done => canvas.toBlob(done))
      // A script cannot construct a file list directly, but a `DataTransfer` holds one. Assigning
      // it to the input raises no event, so `change` is sent by hand.
      const files = new DataTransfer()
      files.items.add(
        random(2)
          ? new File([photo!], '照片.png', { type: 'image/png' })
          : new File([svg], '画.svg', { type: 'image/svg+xml' }),
      )
      const input = document.querySelector<HTMLInputElement>('input[accept*=".svg"]')!
      input.files = files.files
      input.dispatchEvent(new Event('change', { bubbles: true }))
    } else way.click()
    if (!name!.startsWith('从')) return name!
    const findTile = () => one(buttons('[role=dialog] button[aria-pressed]'))
    let tile = await soon(findTile)
    // Tries up to three other categories. Each search waits about 3 seconds, so a library without
    // tiles is given up after some 12.
    for (let times = 0; times < 3 && !tile; times++) {
      one(buttons('[role=dialog] [aria-current=false]'))?.click()
      tile = await soon(findTile)
    }
    tile?.click()
    await turn()
    // What was pressed before the right list came is not chosen.
    buttons('[role=dialog] button:enabled')
      .find(({ textContent }) => ['确定', '返回'].includes(textContent!))
      ?.click()
    // `seconds` is looked at only between gestures, so a wait like this can make the run last
    // longer.
    await soon(() => !document.querySelector('[role=dialog]'), patience)
    return `${name}: ${tile?.textContent}`
  }

  /** Draws a shape on a costume. */
  async function paint(): Promise<string> {
    // Hides the outer `press`, which sends keys. This one clicks the last visible button with that
    // title, and does nothing if there is none.
    const press = (name: string) => buttons(`[role=dialog] [title=${name}]`).at(-1)?.click()
    const brush = one(buttons('[title=绘制]'))
    if (!brush) return 'paint nothing'
    brush.click()
    // The costume is loaded some time after the dialog opens. The undo history standing at its
    // first entry is taken as the sign.
    await soon(() => store.getState().scratchPaint?.undoState.pointer === 0, patience)
    const board = document.querySelector('[role=dialog] canvas')?.getBoundingClientRect()
    if (!board) return 'paint nothing'
    if (!random(3)) press('转换为位图')
    await turn()
    press(one(['矩形', '圆形']))
    const place = () => ({ x: board.x + random(board.width), y: board.y + random(board.height) })
    point('down', place())
    point('move', place())
    point('up', place())
    buttons('[role=dialog] button')
      .findLast(({ textContent }) => textContent === '保存')
      ?.click()
    await soon(() => !document.querySelector('[role=dialog]'), patience)
    return 'paint'
  }

  /** Drops a costume or sound on any sprite's tile. */
  async function share(): Promise<string> {
    const all = buttons('button[aria-pressed]').filter(tile => tile.querySelector('img'))
    // Tiles inside a `data-target` are the ones to drop on, the rest are what can be dragged.
    const from = one(all.filter(tile => !tile.closest('[data-target]')))
    const to = one(all.filter(tile => tile.closest('[data-target]')))
    if (!from || !to) return 'share nothing'
    const [start, end] = [from, to].map(tile => {
      const { x, y, width, height } = tile.getBoundingClientRect()
      return { x: x + width / 2, y: y + height / 2 }
    }) as [Point, Point]
    point('down', start)
    point('move', { x: start.x + 9, y: start.y })
    // Moves made by a script do not cause the browser to tell elements that the pointer is over
    // them, so entering and leaving are sent by hand, with a moment for the page to take it in.
    to.dispatchEvent(new PointerEvent('pointerover', { bubbles: true, pointerType: 'mouse' }))
    await new Promise(done => setTimeout(done, 50))
    point('move', end)
    point('up', end)
    to.dispatchEvent(new PointerEvent('pointerout', { bubbles: true, pointerType: 'mouse' }))
    return `share ${from.textContent} with ${to.textContent}`
  }

  /** Scrolls and zooms. */
  function look() {
    const { y } = workspace.getInjectionDiv().getBoundingClientRect()
    const { right } = workspace.getFlyout().getClientRect()
    // Far enough from the palette for the wheel to reach the scripts. With Control, one time in
    // three, it zooms; both ways run from -300 to 299.
    const [clientX, clientY] = [right + 100, y + 100]
    const init = { bubbles: true, cancelable: true, clientX, clientY, ctrlKey: !random(3) }
    const way = { deltaX: random(600) - 300, deltaY: random(600) - 300 }
    document.elementFromPoint(clientX, clientY)?.dispatchEvent(new WheelEvent('wheel', { ...init, ...way }))
  }

  async function pull(from: Point): Promise<string> {
    // It draws on the same `random`, so its choices follow from the seed too. Its faults join the
    // common list and end the run.
    const report = await pullAsChild(from, { random, turn, point, press })
    faults.push(...report.faults)
    return report.gestures.join()
  }

  async function gesture(): Promise<string> {
    const reach = places()
    const some = (...kinds: Kind[]) => reach.filter(({ kind }) => kinds.includes(kind))
    const [ground] = some('ground')
    // Chooses the kind first, then a place of it: among 50 blocks and 2 fields, a field still
    // comes up half the time. A kind with no place falls back to the ground.
    const pick = (...kinds: Kind[]) => one(some(one(kinds))) ?? ground!
    const [name] = some('name')
    // An open dialog goes before all else, then mostly an open menu.
    if (some('dialog').length) {
      if (name && random(2)) {
        click(name)
        document.execCommand('insertText', false, `名${random(30)}`)
        press('Enter')
        return 'give a name'
      }
      const answer = pick('dialog')
      click(answer)
      return `answer ${answer.what}`
    }
    if (some('menu').length && random(4)) {
      const item = pick('menu')
      click(item)
      return `choose ${item.what}`
    }
    // The blocks are tab 0, and a page without tabs counts as showing them.
    const isAmongBlocks = !store.getState().scratchGui.editorTab?.activeTabIndex
    const isForSprite = isWatched && !random(10)
    // Whether an edit outlasts the next stop depends on what runs, and a program may end later in the other IDE.
    if (isForSprite || (isWatched && !isAmongBlocks)) vm.stopAll()
    if (isForSprite) return random(2) ? changeSprite() : takeBack()
    // The function is chosen first and then called. `add` stands twice, so it makes up half of
    // these.
    if (isWatched && !isAmongBlocks && random(3)) return one([add, add, share, paint])()
    if (isWatched && !random(isAmongBlocks ? 5 : 2)) {
      const place = pick('tab', 'tile', 'tile')
      if (place.kind === 'tile' && random(2)) {
        click(place, 2)
        return `menu of ${place.what}`
      }
      click(place)
      return `go to ${place.what}`
    }
    // While a program runs, nothing can be undone.
    if (isAmongBlocks && !store.getState().scratchGui.stageControl?.isToggleOn && !random(3)) {
      if (!random(3)) look()
      press('Escape')
      // Something else may cover a label. It is a grip only if a block that can be dragged lies on
      // top at that point.
      const isInSight = ({ x, y }: Point) => document.elementFromPoint(x, y)?.closest('.blocklyDraggable')
      const grips = some(one(['block', 'block', 'reporter', 'argument', 'palette'])).filter(isInSight)
      return pull(one(grips) ?? ground!)
    }
    // Of the 21 numbers, 20 drops a reporter on a field, 0 to 4 take from the palette, 5 to 10
    // drag, 11 and 12 type, 13 clicks anything, 14 and 15 open a block's menu, and 16 to 19 press
    // a key.
    const choice = random(21)
    if (choice === 20) {
      const [from, to] = [pick('reporter'), pick('field')]
      point('down', from)
      await drag(from, to)
      return `drop ${from.what} on ${to.what}`
    }
    if (choice < 5) {
      const [from, to] = [pick('palette'), pick('ground', 'block', 'field')]
      point('down', from)
      await drag(from, to)
      return `take ${from.what} to ${to.kind} ${to.what}`
    }
    if (choice < 11) {
      const [from, to] = [
        pick('block', 'block', 'field'),
        pick('ground', 'block', 'field', 'palette', 'button', 'tile', 'stage'),
      ]
      const parent = () => workspace.getBlockById(from.id)?.getParent()?.id
      point('down', from)
      const before = parent()
      await drag(from, { x: to.x + random(20) - 10, y: to.y + random(20) - 10 })
      // A block dropped on a tile has to return to its place, so its parent after the drop must be
      // the one it had when pressed.
      if (to.kind === 'tile' && from.kind === 'block' && parent() !== before)
        faults.push(`${from.what} is not back where it was`)
      return `drag ${from.what} to ${to.kind} ${to.what}`
    }
    if (choice < 13) {
      const field = pick('field')
      click(field)
      const text = String(random(500))
      if (random(2)) document.execCommand('insertText', false, text)
      // An empty key leaves the field open, so that the next gesture meets it.
      const key = one(['', 'Enter', 'Escape', 'Tab'])
      if (key) press(key)
      return `type ${text} into ${field.what} ${key}`
    }
    if (choice < 14) {
      const place = one(reach)
      click(place)
      return `click ${place.kind} ${place.what}`
    }
    if (choice < 16) {
      const block = pick('block')
      click(block, 2)
      return `menu of ${block.what}`
    }
    const key = one(['z', 'z', 'y', 'c', 'v', 'x', 'Delete', 'Escape'])
    // Letters go with Control, as shortcuts; `Delete` and `Escape` go alone.
    press(key, key.length === 1)
    return `press ${key}`
  }

  async function settled(): Promise<string[]> {
    // This `parent` is the window around this one, which must offer `differences` as a global.
    const { differences } = parent as unknown as { differences(): string[] }
    const end = Date.now() + patience
    while (Date.now() < end && differences().length) await new Promise(done => setTimeout(done, 50))
    // Asked once more, so the result is empty if the two came to agree, and otherwise what still
    // differs after the wait.
    return differences()
  }

  // Painting takes most of the time, and nobody looks.
  document.documentElement.style.opacity = '0'
  const gestures: string[] = []
  const end = Date.now() + seconds * 1000
  while (Date.now() < end && !faults.length) {
    gestures.push(await gesture())
    // Edits are told a moment later. A hasty hand goes on as soon as they are.
    let found: string[] = []
    // Up to eight turns for the edits to arrive, and only the last comparison counts. Behind
    // another tab the area has no width, so nothing is compared and `found` stays empty.
    for (let times = 0; times < 8 && workspace.getInjectionDiv().clientWidth; times++) {
      await turn()
      found = compare()
      if (!found.length) break
    }
    faults.push(...found)
    // A hasty hand goes on before the other IDE has followed.
    if (isWatched && !random(6)) faults.push(...(await settled()))
  }
  // Catches what the checks by chance have left out. After a fault it is skipped, as the two need
  // not agree any more.
  if (isWatched && !faults.length) faults.push(...(await settled()))
  // Transparent elements keep their size and are still found by `elementFromPoint`, on which
  // `places` and `point` rely.
  document.documentElement.style.opacity = ''
  // Otherwise a second run in the same page would still write its errors to the list of this one.
  removeEventListener('error', hearError)
  removeEventListener('unhandledrejection', hearError)
  return { gestures, faults }
}
