/*
 * Checks the shared drawing board at three levels: three boards joined in one page, the commands
 * of a single board, and the board of a running client together with a teacher's. A board hands
 * each step of a stroke as JSON to its callback, and the other boards repeat it through
 * drawSignaling. A command's status tells where the stroke stands: "1" begins it, "2" moves it,
 * "3" ends it and "4" carries the result that is stored. Boards count as equal when their canvases
 * give the same image, which covers order, place and colour in one comparison.
 */
import type { Page } from 'puppeteer-core'
import { SocketEvent } from '#common/school/class-socket'
import {
  type CanvasCommand,
  changeDrawing,
  type Drawing,
  emptyDrawing,
  OperationEnum,
} from '#common/school/drawing-board'
import { oddFigures, writeOddly } from '#test/harness/odd-messages'
import { click, joinLesson, sees } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'
import type { BoardsPage, Deed } from './pages/boards'

/**
 * The boards' page defines this global. It is not the puppeteer page, and it can be used only
 * within functions that run in the browser.
 */
declare const page: BoardsPage
/**
 * Exists in the browser once exposeFunction has put it there in the last test. The helper of the
 * same name in the second test hides it and is something else.
 */
declare const told: (command: string) => void

const { PEN, RECT, CIRCLE, LASER, ARROW, TEXT, UNDO, CLEAR } = OperationEnum

const at = (x: number, y: number) => ({ x, y })
/**
 * From the upper left to the lower right, 200 wide and 100 high. Reversed, the same drag runs up
 * and to the left and tries negative extents.
 */
const box = [at(100, 100), at(300, 200)]
const line = [at(10, 10), at(60, 80), at(120, 40), at(200, 90), at(260, 30), at(300, 60)]

async function openBoards(
  open: (path: string, options?: { errorsExpected?: boolean }) => Promise<Page>,
  errorsExpected = false,
): Promise<Page> {
  const boards = await open('test/pages/boards.html', { errorsExpected })
  // The page's script sets the global after loading. An evaluate before that would find no boards.
  await boards.waitForFunction(() => 'page' in globalThis)
  return boards
}

test('boards show the same, whoever draws', async ({ open }) => {
  const boards = await openBoards(open)
  // Each deed stands with what it leaves on the current slide, as author and tool in the order of
  // drawing. An undo takes back the author's own last figure: the assistant's removes "assistant
  // 3" though the teacher's "1" is newer, and the student's removes nothing, having drawn nothing.
  // Clear takes the author's own figures, but the teacher's takes everybody's. Each slide keeps
  // its own drawing, so "#2" still holds "teacher 2" after the other slide was cleared.
  const deeds: [Deed, left: string[]][] = [
    [{ by: 'teacher', press: RECT, path: box }, ['teacher 2']],
    [{ by: 'assistant', press: CIRCLE, path: box.toReversed() }, ['teacher 2', 'assistant 3']],
    [{ by: 'teacher', press: PEN, path: line }, ['teacher 2', 'assistant 3', 'teacher 1']],
    [{ by: 'student', press: UNDO }, ['teacher 2', 'assistant 3', 'teacher 1']],
    [{ by: 'assistant', press: UNDO }, ['teacher 2', 'teacher 1']],
    [{ by: 'teacher', slide: '#2' }, []],
    [{ by: 'assistant', press: ARROW, path: box }, ['assistant 5']],
    [{ by: 'student', press: PEN, path: line }, ['assistant 5', 'student 1']],
    [{ by: 'teacher', press: RECT, path: box }, ['assistant 5', 'student 1', 'teacher 2']],
    [{ by: 'assistant', press: CLEAR }, ['student 1', 'teacher 2']],
    [{ by: 'student', press: CLEAR }, ['teacher 2']],
    [{ by: 'assistant', slide: '' }, ['teacher 2', 'teacher 1']],
    [{ by: 'teacher', press: UNDO }, ['teacher 2']],
    [{ by: 'assistant', press: PEN, path: line }, ['teacher 2', 'assistant 1']],
    [{ by: 'teacher', press: CLEAR }, []],
    [{ by: 'teacher', slide: '#2' }, ['teacher 2']],
  ]
  const { seen, commands } = await boards.evaluate(
    (all, roles) => {
      const commands: string[] = []
      for (const role of roles)
        page.open(role).setSignalingCallback(json => {
          // Passes the command on to the others but not to its sender, which has already drawn it.
          // The boards are listed when a command comes, so those opened after this callback was
          // set get it too.
          commands.push(json)
          for (const [other, board] of Object.entries(page.boards))
            if (other !== role) board.drawSignaling(json)
        })
      const seen = all.map(deed => {
        page.do(deed)
        return roles.map(role => {
          const { items, canvas, drawing, isLock } = page.boards[role]!
          return { items, drawing, isLock, pixels: canvas.toDataURL() }
        })
      })
      return { seen, commands }
    },
    deeds.map(([deed]) => deed),
    ['teacher', 'assistant', 'student'],
  )
  for (const [index, [first, ...others]] of seen.entries()) {
    const step = JSON.stringify(deeds[index]![0])
    // The first board is the teacher's, and the others are measured against it. The deed is given
    // as the message, so a failure names the step at which the boards parted.
    for (const other of others) expect(other, step).toEqual(first)
    expect(first!.isLock, step).toBe(false)
    // slice(2) drops the two characters in front of the role in userId, which leaves entries such
    // as "teacher 2".
    expect(
      first!.items.map(({ userId, type }) => `${userId.slice(2)} ${type}`),
      step,
    ).toEqual(deeds[index]![1])
  }
  // Rebuilds the drawing from the commands of status "4" alone. It has to equal what the boards
  // hold, or someone who joins later would get another picture from the stored commands than those
  // who watched.
  const stored = commands
    .map(json => JSON.parse(json) as CanvasCommand)
    .filter(({ status }) => status === '4')
    .reduce<Drawing>((drawing, command) => changeDrawing(drawing, command, command.key), emptyDrawing)
  // The way through JSON gives the result the same plain form that the board's drawing has after
  // leaving the browser.
  expect(JSON.parse(JSON.stringify(stored))).toEqual(seen.at(-1)![0]!.drawing)
})

test('each tool tells what the other boards need', async ({ open }) => {
  const boards = await openBoards(open)
  // Does one deed and returns the commands it caused. The board is opened once and then used
  // again, so figures pile up over the test, while the new callback collects the commands of this
  // deed only. Colour, size and author are left out because the tests here are about shape and
  // order.
  const told = (deed: Deed) =>
    boards.evaluate(what => {
      const commands: CanvasCommand[] = []
      const board = page.boards.teacher ?? page.open('teacher')
      board.setSignalingCallback(json => commands.push(JSON.parse(json)))
      page.do(what)
      return commands.map(({ color, size, userId, ...rest }) => rest)
    }, deed)
  const [from, to] = box as [{ x: number; y: number }, { x: number; y: number }]
  const extent = { w: 200, h: 100 }
  // A rectangle keeps the point where it began and takes negative extents: dragged back it starts
  // at 300, 200 with -200 and -100. A circle is turned round to its upper left corner with
  // positive extents. An arrow keeps its origin in ox and oy, and x and y are its tip.
  const cases: [tool: string, path: typeof box, begin: object, finished: object][] = [
    [RECT, box, from, { ...from, ...extent }],
    [RECT, box.toReversed(), to, { ...to, w: -200, h: -100 }],
    [CIRCLE, box.toReversed(), to, { ...from, ...extent }],
    [ARROW, box, from, { ox: 100, oy: 100, ...to }],
  ]
  for (const [type, path, begin, finished] of cases)
    expect(await told({ by: 'teacher', press: type, path })).toEqual([
      { status: '1', type, ...begin },
      { status: '2', type, ...finished },
      { status: '3', type, ...finished },
      { status: '4', type, ...finished, key: '' },
    ])
  // Whichever of the three events ends the stroke, the commands are the same. A stroke has to be
  // finished even if pointerup does not come, or the other boards would wait for its end.
  for (const end of ['pointerup', 'pointercancel', 'pointermove'] as const)
    expect(await told({ by: 'teacher', press: PEN, path: box, end })).toEqual([
      { status: '1', type: PEN, ...from },
      { status: '2', type: PEN, ...to },
      { status: '3', type: PEN, ...to },
      { status: '4', type: PEN, ...to, key: '', linePath: [to, to] },
    ])
  // The laser sends no status "4": it is seen while it moves and leaves nothing to store.
  expect(await told({ by: 'teacher', press: LASER, path: box })).toEqual([
    { status: '1', type: LASER, ...from },
    { status: '2', type: LASER, ...to },
    { status: '3', type: LASER },
  ])

  // A text stays when the board is drawn anew, and a comma ends its line.
  expect(await told({ by: 'teacher', press: TEXT, path: [at(400, 300)] })).toMatchObject([{ status: '1' }])
  await boards.keyboard.type('你好,小猫')
  const text = { type: TEXT, ...at(400, 300), canvasY: 300, text: '你好,小猫' }
  // A press elsewhere ends the text. It does not begin a new one, as no further "1" is sent.
  expect(await told({ by: 'teacher', path: [at(0, 0)] })).toEqual([
    { status: '3', ...text },
    { status: '4', ...text, key: '' },
  ])
  // Tells whether anything is drawn in an area. Untouched pixels of a canvas are transparent and
  // zero in all four values, so one value above zero is enough.
  const ink = (area: number[]) =>
    boards.evaluate(([x, y, width, height]) => {
      const { ctx } = page.boards.teacher!
      return ctx.getImageData(x!, y!, width!, height!).data.some(value => value > 0)
    }, area)
  await told({ by: 'teacher', press: UNDO })
  expect(await ink([400, 280, 60, 40])).toBe(false)
  // The undo has just emptied the area, so ink found after this comes from the received command
  // and not from the typing.
  await boards.evaluate(
    json => page.boards.teacher!.drawSignaling(json),
    JSON.stringify({ status: '3', ...text }),
  )
  // The first area ends at 300 and the second reaches from 302 to 320. Ink in both shows that the
  // part after the comma stands on a line of its own.
  expect([await ink([400, 280, 60, 20]), await ink([400, 302, 60, 18])]).toEqual([true, true])

  // What makes no sense changes nothing, and a board that only receives sends nothing.
  const left = await boards.evaluate(() => {
    const board = page.boards.teacher!
    const before = board.items.length
    for (const json of ['', 'x', 'null', '7', '{"status":"3","type":"99"}', '{"status":"1","type":"8"}'])
      board.drawSignaling(json)
    // From here on the board only receives. The drag below is the one that gave four commands
    // earlier, and now it gives none.
    board.setCanvasStatus('synsnapshot' as never)
    return { more: board.items.length - before, isLock: board.isLock }
  })
  expect(left).toEqual({ more: 0, isLock: false })
  expect(await told({ by: 'teacher', press: RECT, path: box })).toEqual([])
})

test('a slide whose picture has not come gets it later, and strokes outlive the graphics of the browser', async ({
  open,
}) => {
  const boards = await openBoards(open, true)
  const asked: string[] = []
  await boards.setRequestInterception(true)
  boards.on('request', request => {
    // With interception on, every request has to be let through, refused or answered, or it would
    // hang. The slide is refused twice and answered the third time, which is why three requests
    // are expected.
    if (!request.url().endsWith('/slide.svg')) return void request.continue()
    asked.push(request.url())
    const body = '<svg xmlns="http://www.w3.org/2000/svg" width="10" height="10"/>'
    void (asked.length < 3 ? request.abort() : request.respond({ contentType: 'image/svg+xml', body }))
  })
  await boards.evaluate(
    deed => {
      page.open('teacher')
      page.do({ by: 'teacher', slide: '/slide.svg' })
      page.do(deed)
    },
    { by: 'teacher', press: RECT, path: box },
  )
  await boards.waitForFunction(() => page.boards.teacher!.canvas.style.backgroundImage.includes('slide'))
  expect(asked.length).toBe(3)
  // Wipes the canvas, makes sure that the picture is really lost, and then announces the restored
  // context. The image is compared right after the event, so the board has to redraw from its
  // items within the handler.
  const isDrawnAgain = await boards.evaluate(() => {
    const { canvas, ctx } = page.boards.teacher!
    const before = canvas.toDataURL()
    ctx.reset()
    const isLost = canvas.toDataURL() !== before
    canvas.dispatchEvent(new Event('contextrestored'))
    return isLost && canvas.toDataURL() === before
  })
  expect(isDrawnAgain).toBe(true)
})

/**
 * Makes a slide as a data address. Without the encoding the "#" of a colour would cut the address
 * off there. The same text and colour give the same address, which is how the test returns to an
 * earlier slide.
 */
const slide = (text: string, colour: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1280 720"><rect width="1280" height="720" fill="${colour}"/><text x="640" y="130" font-size="64" text-anchor="middle" fill="#2b3a55">${text}</text></svg>`,
  )}`

test('teacher and child draw on the slides together', async ({ service, startApp, open }) => {
  const { control } = service
  const { account, lessons, liveClass, messaging } = control.areas
  const id = account.first.id
  lessons.set(id, [{ startsIn: -60_000, title: '小猫捉迷藏' }])
  const app = await startApp({ screen: [1280, 800] })
  const child = await joinLesson(app, service)
  await expect.poll(() => liveClass.joins.length).toBe(1)

  const teacher = await openBoards(open)
  // Links the teacher's page to the class: what others draw comes in through this callback, and
  // board.draw sends out what the teacher draws. It is exposed as "told" before the board gets it
  // as its callback, since the name must exist in the page by then.
  const board = liveClass.joinBoard(
    id,
    command => void teacher.evaluate(json => page.boards.teacher!.drawSignaling(json), command),
  )
  await teacher.exposeFunction('told', board.draw)
  await teacher.evaluate(() => page.open('teacher').setSignalingCallback(told))
  const teaches = (deed: Omit<Deed, 'by'>) =>
    teacher.evaluate(what => page.do({ by: 'teacher', ...what }), deed)
  const teachersBoard = () => teacher.evaluate(() => page.boards.teacher!.canvas.toDataURL())
  const childsBoard = () =>
    child.evaluate(() => document.querySelector<HTMLCanvasElement>('#drawingBoardCanvas')?.toDataURL())
  // Compares the canvases' own pixels, so it does not matter how large either page shows its
  // board.
  const same = async () => (await childsBoard()) === (await teachersBoard())

  await teaches({ slide: slide('小猫藏在哪里？', '#fff3e3') })
  await teaches({ press: RECT, path: [at(300, 250), at(700, 600)] })
  // The slide and the rectangle were there before the board was opened, so the child has to be
  // given what is already on it. The pen stroke after this tries the live way.
  board.change({ isOpen: true })
  await sees(child, 'PPT讲课中')
  await teaches({ press: PEN, path: line.map(({ x, y }) => at(x * 2 + 400, y * 2 + 250)) })
  await expect.poll(same).toBe(true)
  await picture(child, 'whiteboard-watching')

  /** Where a pixel of the child's board is on the page. */
  const placeOf = async ([left, top]: [number, number]) => {
    const { x, y, width } = (await (await child.$('#drawingBoardCanvas'))!.boundingBox())!
    // The board is 1280 units wide. If it is shown 640 wide, the point 800, 300 lies 400 and 150
    // from its corner. The width serves for both directions, as the proportions stay the same.
    return [x + (left * width) / 1280, y + (top * width) / 1280] as const
  }
  const drags = async (from: [number, number], to: [number, number]) => {
    await child.mouse.move(...(await placeOf(from)))
    await child.mouse.down()
    await child.mouse.move(...(await placeOf(to)), { steps: 4 })
    await child.mouse.up()
  }
  const drawn = () => liveClass.messages.filter(({ event }) => event === SocketEvent.CANVAS_CHANGE)
  await drags([100, 100], [300, 300])
  // The child may not draw yet, so the drag must send nothing at all, not merely stay invisible.
  expect(drawn()).toEqual([])

  board.change({ assistants: [id] })
  await sees(child, '操作模式:')
  await click(child, '矩形')
  await drags([800, 300], [1000, 500])
  const items = () => teacher.evaluate(() => page.boards.teacher!.items)
  await expect.poll(async () => (await items()).length).toBe(3)
  const { x, y, w, h, userId } = (await items())[2]!
  expect(userId).toBe(`u-${id}`)
  // The drag from 800, 300 to 1000, 500 should give 200 by 200. A difference below 4 is allowed,
  // because the pointer moves on a scaled board.
  for (const [value, wanted] of [
    [x, 800],
    [y, 300],
    [w, 200],
    [h, 200],
  ]) // prettier
    expect(Math.abs(value! - wanted!)).toBeLessThan(4)
  await teaches({ press: ARROW, path: [at(200, 650), at(500, 500)] })
  await expect.poll(same).toBe(true)
  await picture(child, 'whiteboard-drawing')
  await child.locator('[title=撤回]').click()
  // The child's undo takes its own rectangle away and leaves the teacher's arrow, though that one
  // is newer.
  await expect.poll(async () => (await items()).map(({ type }) => type)).toEqual([RECT, PEN, ARROW])

  // A stroke that is cut in half by a lost connection leaves no trace and no lock.
  await teacher.evaluate(() => {
    const begin = { status: '1', type: '2', x: 1, y: 1 }
    told(JSON.stringify(begin))
  })
  control.drop('/front_server_path/websocket')
  // The picture of the first slide is kept for the return to it. It is taken from the teacher's
  // board, and the child's has to match it later.
  const first = await teachersBoard()
  await teaches({ slide: slide('我们一起画', '#e9faf4') })
  await teaches({ press: CIRCLE, path: [at(200, 250), at(500, 600)] })
  // The second join is the child coming back. Slide and circle may have been sent while it was
  // away, so equal pictures mean that it has caught up.
  await expect.poll(() => liveClass.joins.length).toBe(2)
  await expect.poll(same).toBe(true)
  // A finger draws where it is, and what it opens stays open.
  const { touchscreen } = child
  await touchscreen.touchStart(...(await placeOf([700, 300])))
  await touchscreen.touchMove(...(await placeOf([900, 500])))
  await touchscreen.touchEnd()
  await click(child, '文本')
  await touchscreen.tap(...(await placeOf([700, 600])))
  await child.waitForSelector('[contenteditable]:focus')
  await child.keyboard.type('在树后面')
  await click(child, '铅笔')
  await expect.poll(async () => (await items()).length).toBe(3)
  // The first item is the teacher's circle. The child has not picked the rectangle again since the
  // connection broke, so its choice of tool has outlived that too.
  const [, rectangle, text] = await items()
  expect(Math.abs(rectangle!.x! - 700) + Math.abs(rectangle!.w! - 200)).toBeLessThan(6)
  expect(text).toMatchObject({ type: TEXT, text: '在树后面' })
  await expect.poll(same).toBe(true)
  await picture(child, 'whiteboard-second-slide')
  await teaches({ slide: slide('小猫藏在哪里？', '#fff3e3') })
  await expect.poll(childsBoard).toBe(first)

  // Whatever a classmate sends with a client of their own, board and class go on.
  const own = await child.title()
  for (const figure of oddFigures) board.draw(JSON.stringify({ status: '3', userId: 'u-2001', ...figure }))
  writeOddly(service, 'u-2001', `u-${id}`)
  // Sent after the odd messages. The answer with the same number proves that the class still reads
  // and obeys commands, and the unchanged title that none of those messages has touched it.
  messaging.command('t-301', `u-${id}`, { type: 'CONTINUE_CLASS', sequenceNumber: 50 })
  await teaches({ press: RECT, path: [at(50, 50), at(90, 90)] })
  await expect.poll(same).toBe(true)
  await expect
    .poll(() => messaging.records('t-301'))
    .toContainEqual(expect.objectContaining({ type: 'RESPONSE', sequenceNumber: 50 }))
  expect(await child.title()).toBe(own)

  // Who turns the page takes along what the other one is writing, and can take it back there.
  await click(child, '文本')
  await child.mouse.click(...(await placeOf([500, 500])))
  await child.waitForSelector('[contenteditable]:focus')
  await child.keyboard.type('小猫在家')
  await teaches({ slide: slide('小猫回家啦', '#e9faf4') })
  // The text was begun on the slide before and not finished there. It now stands on the new one as
  // the only item, and so the child's undo on this slide can reach it.
  await expect.poll(async () => (await items()).map(({ text }) => text)).toEqual(['小猫在家'])
  await expect.poll(same).toBe(true)
  await child.locator('[title=撤回]').click()
  await expect.poll(items).toEqual([])
  await expect.poll(same).toBe(true)

  // The slides are closed in the middle of a stroke: the teacher goes on drawing.
  await click(child, '矩形')
  await child.mouse.move(...(await placeOf([100, 100])))
  await child.mouse.down()
  await child.mouse.move(...(await placeOf([300, 300])), { steps: 4 })
  const isLocked = () => teacher.evaluate(() => page.boards.teacher!.isLock)
  await expect.poll(isLocked).toBe(true)
  // The mouse button is still down at this point and is not released afterwards. Closing the
  // slides has to end the stroke by itself, or the teacher's board would stay locked. What was
  // drawn so far is kept as the child's rectangle.
  board.change({ isOpen: false })
  await child.waitForFunction(() => !document.querySelector('#drawingBoardCanvas'))
  await expect.poll(isLocked).toBe(false)
  expect(await items()).toMatchObject([{ type: RECT, userId: `u-${id}` }])
})
