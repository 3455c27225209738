import type { VirtualMachine } from '#ide/vm/virtual-machine'
import { closeSharedBrowser, sharedBrowser } from './harness/browser'

declare const vm: VirtualMachine

/** In class a work is saved every 20 seconds while the student plays with it, and the program must not stutter. */
export default async function saving(): Promise<{ name: string; ratio: number; limit: number }[]> {
  const page = await (await sharedBrowser()).newPage()
  try {
    await page.goto('http://127.0.0.1/static/ide/player.html')
    await page.waitForFunction(() => vm.runtime.targets.length === 2)
    const { alone, saving } = await page.evaluate(measure)
    return [
      { name: 'longest gap between two steps while 60 costumes are saved', ratio: saving / alone, limit: 2 },
    ]
  } finally {
    await page.close()
    await closeSharedBrowser()
  }
}

/** Runs in the page. */
async function measure() {
  const { storage, renderer } = vm.runtime
  const canvas = new OffscreenCanvas(50, 50)
  canvas.getContext('2d')!.fillRect(0, 0, 50, 50)
  const small = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer())
  for (let count = 0; count < 60; count++) {
    // What follows the picture in its file is not looked at, and makes it as heavy as a drawing.
    const file = new Uint8Array(100_000)
    for (let at = 0; at < file.length; at += 50_000) crypto.getRandomValues(file.subarray(at, at + 50_000))
    file.set(small)
    const assetId = storage!.cache('ImageBitmap', 'png', file)
    await vm.addCostume(`${assetId}.png`, { name: `${count}` })
  }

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
    return longest
  }
  vm.greenFlag()
  const pause = () => new Promise(done => setTimeout(done, 1000))
  const save = () => vm.saveProjectSb3({ auto: true })
  await pause()
  // The middle one of several, since anything may hold up a busy computer once.
  const gaps: [alone: number[], saving: number[]] = [[], []]
  for (let round = 0; round < 7; round++) {
    gaps[0].push(await longestGap(pause))
    gaps[1].push(await longestGap(save))
  }
  const [alone, saving] = gaps.map(list => list.sort((one, other) => one - other)[3]!)
  return { alone: alone!, saving: saving! }
}
