/*
 * Drives the robot IDE from blocks through compiling to the memory of a board on a serial port.
 * Both tests start with a fresh folder, a board whose port is passed to the app at launch, and an
 * account without lessons. The board has to be picked in the 连接 menu before an upload can reach
 * it. Success is judged by compiling the program text separately and comparing the result with the
 * board's memory. The order of steps matters, because later uploads rely on the port chosen and
 * the program built earlier.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Frame } from 'puppeteer-core'
import { Compiler } from '#service/arduino/compiler'
import type { Service } from '#service/core/service'
import type { AppOptions, TestApp } from '#test/harness/app'
import { drag, dragOut, place, run } from '#test/harness/blocks'
import { Board } from '#test/harness/board'
import { startCreating } from '#test/harness/home'
import { choose, press, save } from '#test/harness/menu-bar'
import { insideProgram, openRobot } from '#test/harness/robot-ide'
import { memoryOf, runProgram } from '#test/harness/robot-program'
import { sees, signIn } from '#test/harness/sign-in'
import { expect, picture, test } from '#test/harness/test'

/** The program text that stands beside the blocks. */
const sketch = (ide: Frame) =>
  run<string>(ide, 'return ace.edit(document.querySelector(".ace_editor")).getValue()')

/** The program text as far as the panel shows it. */
const textInView = (ide: Frame) =>
  run<string>(
    ide,
    `const editor = ace.edit(document.querySelector('.ace_editor'))
    return editor.getValue().split('\\n').filter((_, row) => editor.isRowFullyVisible(row)).join('\\n')`,
  )

/**
 * The texts are awaited one after another, so they must be given in the order they appear, with
 * the outcome last: the dialog is closed right after it.
 */
async function upload(ide: Frame, ...shown: string[]): Promise<void> {
  await press(ide, '上传')
  for (const text of shown) await sees(ide, text)
  await press(ide, '确定')
}

const success = '上传成功，可以启动小机器人了'

/** The robot's page with a board beside it, which is not chosen yet. */
async function openBesideBoard(service: Service, startApp: (options: AppOptions) => Promise<TestApp>) {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-board-'))
  const board = new Board(folder)
  const compiler = new Compiler(folder)
  // The board exists before the app starts, because its port is handed over in the environment.
  const app = await startApp({ environment: { TAVOMI_SERIAL_PORTS: board.port } })
  service.control.areas.lessons.set(service.control.areas.account.first.id, [])
  const home = await app.page('main')
  await signIn(home, service)
  await startCreating(home, '机器人')
  const { window, ide } = await openRobot(app)
  /** The program in the board is the one beside the blocks. */
  const arrived = async (robot = board, text = sketch(ide)) => {
    // The default text is read from the editor at the moment of the call. Once the IDE is closed,
    // the caller has to pass a text it kept.
    const wanted = memoryOf(await compiler.compile(await text))
    // Erased memory reads 0xff, so the comparison stops after the last byte that is something
    // else. If that byte has index 999, the first 1000 bytes are compared.
    const length = wanted.findLastIndex(byte => byte !== 0xff) + 1
    expect(Buffer.compare(robot.memory.subarray(0, length), wanted.subarray(0, length))).toBe(0)
  }
  return { folder, board, app, window, ide, arrived }
}

test.concurrent('a robot that does not answer is told of, and gets its program later', async ({
  expect,
  service,
  startApp,
}) => {
  const { folder, board, ide, arrived } = await openBesideBoard(service, startApp)
  await choose(ide, '连接', board.port)
  await dragOut(ide, 'rovik_start', { x: 500, y: 260 })
  await expect.poll(() => sketch(ide)).toContain('void loop() {\n}')
  // The port stays present and can still be chosen; just the replies are missing.
  board.answers = false
  await press(ide, '上传')
  await sees(ide, '代码上传中')
  const begun = Date.now()
  await sees(ide, `上传失败，串口${board.port}不可用，请换个串口试试`)
  // The uploader itself would go on asking for half a minute.
  expect(Date.now() - begun).toBeLessThan(20_000)
  await press(ide, '确定')
  board.answers = true
  // The port is not chosen again: the failed attempt must leave the connection usable.
  await upload(ide, success)
  await arrived()
  board.unplug()
  rmSync(folder, { recursive: true })
})

test.concurrent('programs reach the robot', async ({ expect, service, startApp }) => {
  const { folder, board, app, window, ide, arrived } = await openBesideBoard(service, startApp)
  expect(await sketch(ide)).toBe('rovik code will show here ^-^')
  await upload(ide, '请先连接设备')
  await choose(ide, '连接', board.port)

  await dragOut(ide, 'rovik_start', { x: 500, y: 260 })
  await expect.poll(() => sketch(ide)).toContain('void loop() {\n}')
  const tone = await place(ide, 'rovik_buzzer_tone_set', 'flyout')
  const goal = await insideProgram(ide, 'SUBSTACK2')
  // The drag is done by hand because the text has to be read while the block is still held. Over
  // its goal it must not count as part of the program yet; letting go adds it.
  await window.mouse.move(tone.x, tone.y)
  await window.mouse.down()
  await window.mouse.move(tone.x + 12, tone.y + 2, { steps: 2 })
  await window.mouse.move(goal.x, goal.y, { steps: 6 })
  expect(await sketch(ide)).not.toContain('play')
  await window.mouse.up()
  await expect.poll(() => sketch(ide)).toContain('play(131, 500);')
  await run(ide, `workspace.getBlocksByType('rovik_buzzer_tone_set')[0].setFieldValue('440', 'note')`)
  await expect.poll(() => sketch(ide)).toContain('play(440, 500);')
  const program = 'void setup() {\n}\n\nvoid loop() {\n  play(440, 500);\n}\n'
  await expect.poll(() => textInView(ide)).toBe(program)
  await picture(window, 'robot-sketch')
  await upload(ide, '代码编译中', '代码上传中', success)
  await arrived()
  const { buzzerEdges } = runProgram(board.memory, 0.3)
  const [first, last] = [buzzerEdges[0]!, buzzerEdges.at(-1)!]
  // One period has two edges, so n edges span (n - 1) / 2 periods. With 265 edges over 0.3 seconds
  // that is 132 / 0.3 = 440. The precision of -1 accepts a difference below 5.
  expect((buzzerEdges.length - 1) / 2 / (last - first)).toBeCloseTo(440, -1)

  // What is opened arrives without a touch, and what is taken back as it was.
  await save(ide)
  const song = await sketch(ide)
  await choose(ide, '文件', '新建')
  await press(ide, '确认')
  await expect.poll(() => textInView(ide)).toBe('rovik code will show here ^-^')
  await choose(ide, '文件', '从作品中心载入')
  await press(ide, '我的趣味作品')
  await press(ide, '确认')
  await expect.poll(() => sketch(ide)).toBe(song)
  await expect.poll(() => textInView(ide)).toBe(program)
  // Without erasing, the bytes of the upload before would satisfy the comparison even if nothing
  // arrived.
  board.memory.fill(0xff)
  await upload(ide, success)
  await arrived()
  await drag(ide, await place(ide, 'rovik_buzzer_tone_set'), { x: 900, y: 700 })
  await expect.poll(() => sketch(ide)).not.toContain('play')
  await window.keyboard.down('Control')
  await window.keyboard.press('z')
  await window.keyboard.up('Control')
  await expect.poll(() => sketch(ide)).toBe(song)
  board.memory.fill(0xff)
  await upload(ide, success)
  await arrived()

  // Two failures with different messages: first the compiling fails, then the program compiles but
  // a damaged board does not take it.
  service.control.areas.arduino.fails = true
  await upload(ide, '编译出错，请检查代码后重试')
  service.control.areas.arduino.fails = false
  board.isDamaged = true
  await upload(ide, '代码上传失败，请检查连线后重试')
  board.unplug()
  // The menu opens on hover. Waiting for an entry first makes sure that the port is missing from
  // an open menu, not from a closed one.
  await ide.locator('::-p-xpath(//header//button[normalize-space()="连接"])').hover()
  await ide.waitForSelector('[role=menuitem]')
  await ide.waitForFunction(port => !document.body.innerText.includes(port), {}, board.port)
  await upload(ide, '请先连接设备')

  // Who closes the application in the middle of an upload does not leave the robot with half a program.
  const another = new Board(folder)
  await choose(ide, '连接', another.port)
  await press(ide, '上传')
  // Asking every 5 milliseconds catches the first written byte, so that quitting falls into the
  // running upload.
  await expect.poll(() => another.memory.some(byte => byte !== 0xff), { interval: 5 }).toBe(true)
  await app.quit()
  await arrived(another, Promise.resolve(song))
  another.unplug()
  rmSync(folder, { recursive: true })
})
