import type { IdePage } from '#ide/gui/page'
import type { VirtualMachine } from '#ide/vm/virtual-machine'

/** Draws so many costumes of 100 KB into the open project. Runs in the IDE's page, or in the player's. */
export async function drawPictures(count: number): Promise<void> {
  const page = globalThis as unknown as IdePage & { vm?: VirtualMachine }
  const vm = page.vm ?? page.store!.getState().scratchGui.vm!
  const canvas = new OffscreenCanvas(50, 50)
  canvas.getContext('2d')!.fillRect(0, 0, 50, 50)
  const small = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
  for (let drawn = 0; drawn < count; drawn++) {
    // What follows the picture in its file is not looked at, and makes it as heavy as a drawing.
    const file = new Uint8Array(100_000)
    for (let at = 0; at < file.length; at += 50_000) crypto.getRandomValues(file.subarray(at, at + 50_000))
    file.set(small)
    const assetId = vm.runtime.storage!.cache('ImageBitmap', 'png', file)
    await vm.addCostume(`${assetId}.png`, { name: `${drawn}` })
  }
}

/**
 * The longest gap between two steps of a running program, in milliseconds: while nothing else happens, and while the
 * project is saved. Runs in the same pages.
 * @param save "file": the project as a file; "copy": kept on the computer by the class page
 */
export async function measureGaps(save: string): Promise<{ alone: number; saving: number }> {
  const page = globalThis as unknown as IdePage & { vm?: VirtualMachine }
  const vm = page.vm ?? page.store!.getState().scratchGui.vm!
  const ide = page.tavoIde as unknown as { saveLocalProject(): Promise<void> }
  const { renderer } = vm.runtime
  let last = 0
  let longest = 0
  const draw = renderer!.draw.bind(renderer)
  renderer!.draw = () => {
    draw()
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
  }
  const longestGap = async (work: () => Promise<unknown>) => {
    last = performance.now()
    longest = 0
    await work()
    return Math.max(longest, performance.now() - last)
  }
  vm.greenFlag()
  const pause = () => new Promise(done => setTimeout(done, 1000))
  await pause()
  // The middle one of several, since anything may hold up a busy computer once.
  const gaps: [alone: number[], saving: number[]] = [[], []]
  for (let round = 0; round < 7; round++) {
    gaps[0].push(await longestGap(pause))
    gaps[1].push(
      await longestGap(() => (save === 'copy' ? ide.saveLocalProject() : vm.saveProjectSb3({ auto: true }))),
    )
  }
  const [alone, saving] = gaps.map(list => list.sort((one, other) => one - other)[3]!)
  return { alone: alone!, saving: saving! }
}
