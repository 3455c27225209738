/*
 * Loads small stored projects into an empty machine, saves them and unzips the resulting blob, so
 * that the checks see what the archive really holds. What is compared is the parsed project.json,
 * the names of the members, or both. The last two tests turn to the states in which saving must be
 * refused: after a failed load and during a running one. Each test builds its own machine; they
 * share only the stored cat.
 */
import { unzipSync } from 'fflate'
import { afterEach, expect, test, vi } from 'vitest'
import type { ProjectDocument } from './file/document'
import type { SaveOptions } from './save-project'
import { emptyMachine, storedProject, storedTarget } from './test-kit/stored-project'

afterEach(() => vi.unstubAllGlobals())

async function members(file: Blob) {
  return unzipSync(new Uint8Array(await file.arrayBuffer()))
}

async function saved(file: Blob): Promise<ProjectDocument> {
  return JSON.parse(new TextDecoder().decode((await members(file))['project.json']))
}

/** Counts, moves and changes its costume for ever. */
const restless = storedTarget('cat', {
  id: 'cat',
  x: 5,
  variables: { count: ['count', 3] },
  lists: { seen: ['seen', []] },
  blocks: {
    hat: { opcode: 'event_whenflagclicked', next: 'loop', topLevel: true },
    loop: { opcode: 'control_forever', parent: 'hat', inputs: { SUBSTACK: [2, 'move'] } },
    move: { opcode: 'motion_changexby', parent: 'loop', next: 'count', inputs: { DX: [1, [4, 1]] } },
    count: {
      opcode: 'data_changevariableby',
      parent: 'move',
      next: 'add',
      inputs: { VALUE: [1, [4, 1]] },
      fields: { VARIABLE: ['count', 'count'] },
    },
    add: {
      opcode: 'data_addtolist',
      parent: 'count',
      next: 'next',
      inputs: { ITEM: [1, [10, 'x']] },
      fields: { LIST: ['seen', 'seen'] },
    },
    next: { opcode: 'looks_nextcostume', parent: 'add' },
  },
})

test('a program that runs does not reach the file, and goes on', async () => {
  const { vm, runtime } = emptyMachine()
  await vm.loadProject(storedProject(restless))
  // Taken before the flag, since the script then alters x, the variable, the list and the costume.
  // The automatic save must still give this state, without the clone made below.
  const before = vm.toJSON()
  vm.greenFlag()
  runtime._step()
  const cat = runtime.getTargetById('cat')!
  cat.makeClone()
  // Shows that the script really moved the cat; otherwise the comparison would prove nothing.
  expect(cat.x).toBeGreaterThan(5)
  const file = await vm.saveProjectSb3({ auto: true })
  expect(await saved(file)).toEqual(JSON.parse(before))
  expect(runtime.runningState).toBe(true)
  // Without `auto` the save calls `stopAll` before it serializes, which ends the script and puts
  // the cat back at 5.
  await vm.saveProjectSb3()
  expect([runtime.runningState, cat.x]).toEqual([false, 5])
})

test.for<[SaveOptions, string[], string[]]>([
  [{}, ['beep.wav', 'picture.svg'], []],
  [{ noNeedRes: true, notice: true }, ['beep.wav'], ['start', 'end']],
  [{ noNeedRes: true, noRes: true }, [], []],
])('%o puts the right assets into the archive', async ([options, assets, notices]) => {
  const { vm } = emptyMachine()
  // No asset is stored under this id, so the archive gets no file for it in any row, while the
  // costume's record stays.
  const lost = { assetId: 'lost', name: 'lost', dataFormat: 'svg' }
  await vm.loadProject(
    storedProject(
      storedTarget('cat', {
        costumes: [...restless.costumes, lost],
        sounds: [{ assetId: 'beep', name: 'beep', dataFormat: 'wav' }],
      }),
    ),
  )
  vm.setRemoteImagesList(['picture.svg'])
  // An empty list must not wipe the former one: the second row still expects picture.svg to be
  // left out.
  vm.setRemoteImagesList([])
  const heard: string[] = []
  vm.on('PROJECT_START_SAVE', () => heard.push('start'))
  vm.on('PROJECT_SAVE_FINISHED', () => heard.push('end'))
  const file = await vm.saveProjectSb3(options)
  expect(Object.keys(await members(file)).sort()).toEqual([...assets, 'project.json'].sort())
  expect(heard).toEqual(notices)
  // A picture that could not be fetched is asked for again the next time.
  expect((await saved(file)).targets[1]!.costumes.at(-1)).toMatchObject({
    assetId: 'lost',
    md5ext: 'lost.svg',
  })
})

test('a file gets a sound that the project may still get, and has it only once', async () => {
  const { vm, storage } = emptyMachine()
  const sounds = [{ assetId: 'beep', name: '录音1', dataFormat: 'wav' }]
  await vm.loadProject(storedProject(storedTarget('cat', { sounds })))
  const [item, data] = [{ name: '录音1', dataFormat: 'wav' }, new Uint8Array([4, 5])]
  const names = async () => {
    // Additions go into the serialized document only. 录音1 is taken there, so the added sound
    // becomes 录音2.
    const { targets } = await saved(await vm.saveProjectSb3({ additions: [{ list: 'sounds', item, data }] }))
    return targets[1]!.sounds!.map(({ name }) => name)
  }
  expect(await names()).toEqual(['录音1', '录音2'])
  expect(vm.editingTarget!.getSounds()).toHaveLength(1)
  // Now the project itself owns a sound with the same bytes. Its content id matches that of the
  // addition, which is therefore skipped: two sounds, not three.
  await vm.addSound({ ...item, md5: `${storage.cache('Sound', 'wav', data)}.wav` })
  expect(await names()).toEqual(['录音1', '录音2'])
})

test('a picture has one name in the record and in the archive', async () => {
  const { vm, storage } = emptyMachine()
  storage.cache('ImageBitmap', 'jpeg', new Uint8Array([1]), 'photo')
  const photo = { assetId: 'photo', name: 'photo', dataFormat: 'jpeg' }
  await vm.loadProject(storedProject(storedTarget('cat', { costumes: [photo] })))
  const file = await vm.saveProjectSb3()
  // The array makes the file name a single key; as a plain string, photo.jpeg would be read as a
  // path with two steps.
  expect(await members(file)).toHaveProperty([(await saved(file)).targets[1]!.costumes[0]!.md5ext!])
})

test('no empty work is saved after a load that failed half-way', async () => {
  const { vm, runtime } = emptyMachine()
  await vm.loadProject(storedProject(restless))
  const attach = vi.spyOn(runtime.renderer!, 'createDrawable').mockImplementation(() => {
    throw new Error('context lost')
  })
  await expect(vm.loadProject(storedProject(restless))).rejects.toThrow('context lost')
  await expect(vm.saveProjectSb3()).rejects.toContain('no project is loaded')
  // Restored by hand, because the hook above undoes stubbed globals but not spies, and the reset
  // needs working drawables.
  attach.mockRestore()
  await vm.resetProject()
  expect((await saved(await vm.saveProjectSb3())).targets).toHaveLength(2)
})

test('one load at a time, and no save meanwhile', async () => {
  const { vm } = emptyMachine()
  // Not awaited, so that the next two calls meet a load still under way. Both reject with bare
  // strings, hence `toBe`.
  const first = vm.loadProject(storedProject(restless))
  await expect(vm.loadProject(storedProject())).rejects.toBe('pre project is loading, stop this project load')
  await expect(vm.saveProjectSb3()).rejects.toBe('saveProjectSb3, error,  new project is loading')
  await first
  // The refused calls did not disturb the first load: the stage and the cat are there.
  expect(vm.runtime.targets).toHaveLength(2)
})
