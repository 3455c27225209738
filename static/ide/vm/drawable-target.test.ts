/*
 * Drives a target through its own setters and reads back both its fields and what reached the test
 * renderer's `drawables`. Each test builds a project of its own with `smallProject`, so nothing
 * carries over from one to the next. The last test goes through `postIOData` as well, so that the
 * mouse device, the picking and the start of click scripts are checked together.
 */
import { expect, test, vi } from 'vitest'
import { preparePage } from './test-kit/run'
import { smallProject } from './test-kit/stage-and-sprite'

preparePage()

test('a position is kept to 8 decimals and not held at the edge, and a dragged sprite only moves by force', () => {
  const { cat } = smallProject()
  cat.setXY(0.123456789, 1000)
  expect([cat.x, cat.y]).toEqual([0.12345679, 1000])
  cat.startDrag()
  cat.setXY(1, 1)
  expect(cat.y).toBe(1000)
  cat.setXY(2, 2, true)
  expect([cat.x, cat.y]).toEqual([2, 2])
})

// The range is open at -180 and closed at 180, so -180 itself turns into 180. Fractions come
// through unrounded, and NaN leaves the stored direction as it was.
test.for([
  [181, -179],
  [-180, 180],
  [180, 180],
  [450, 90],
  [-179.5, -179.5],
  [0.1, 0.1],
])('direction %d is stored as %d', ([given, stored]) => {
  const { cat } = smallProject()
  cat.setDirection(given!)
  expect(cat.direction).toBe(stored)
  cat.setDirection(Number.NaN)
  expect(cat.direction).toBe(stored)
})

// In the left-right style 90 already counts as facing left, while -90 does not. The turn shown
// stays 0, and a negative width does the mirroring.
test.for([
  ['all around', 90, 90, [100, 100]],
  ["don't rotate", 90, 0, [100, 100]],
  ['left-right', 90, 0, [-100, 100]],
  ['left-right', 180, 0, [-100, 100]],
  ['left-right', 0, 0, [100, 100]],
  ['left-right', -90, 0, [100, 100]],
] as const)('%s at %d', ([style, direction, shown, scale]) => {
  const { renderer, cat } = smallProject()
  cat.setRotationStyle(style)
  cat.setDirection(direction)
  expect(renderer.drawables.get(cat.drawableID!)!.properties).toMatchObject({ direction: shown, scale })
})

// 5000 is cut to 2160, which is what a skin 100 high gives on a stage 720 high: 3 × 720 / 100 ×
// 100.
test('a sprite grows to three times the stage at most; width and height change apart from its size', () => {
  const { renderer, cat } = smallProject()
  cat.setWHTo('WIDTH', 50)
  expect(renderer.drawables.get(cat.drawableID!)!.properties.scale).toEqual([50, 100])
  expect(cat.size).toBe(100)
  cat.setWHTo('SIZE', 5000)
  expect(cat.size).toBe(2160)
})

test('costumes get free names, and the current one stays the current one', () => {
  const { cat } = smallProject()
  const current = () => cat.getCurrentCostume()?.name
  cat.addCostume({ name: 'run' })
  cat.addCostume({ name: 'first' }, 0)
  expect(cat.getCostumes().map(({ name }) => name)).toEqual(['first', 'sit', 'run', 'run2'])
  cat.setCostume(2)
  // The target index 9 is brought back to the end of the list, so "run" goes from 2 to 3. The
  // second call finds it there already and reports that nothing moved.
  expect(cat.reorderCostume(2, 9)).toBe(true)
  expect(cat.reorderCostume(3, 9)).toBe(false)
  expect(current()).toBe('run')
  cat.deleteCostume(0)
  expect(current()).toBe('run')
  cat.deleteCostume(2)
  expect(current()).toBe('run2')
  // Neither an index past the end nor the last remaining costume can be deleted; both calls give
  // undefined.
  expect(cat.deleteCostume(7)).toBeUndefined()
  cat.deleteCostume(0)
  expect(cat.deleteCostume(0)).toBeUndefined()
})

test('a duplicate is a sprite of its own, whose blocks name its own variables', async () => {
  const { cat } = smallProject()
  cat.createVariable('lives', 'lives', '')
  cat.variables.lives!.value = 3
  cat.blocks.createBlock({
    id: 'reporter',
    opcode: 'data_variable',
    inputs: {},
    fields: { VARIABLE: { name: 'VARIABLE', id: 'lives', value: 'lives' } },
    next: null,
    parent: null,
    topLevel: true,
    shadow: false,
  })
  const copy = await cat.duplicate('other')
  const [variable] = Object.values(copy.variables)
  expect(variable).toMatchObject({ name: 'lives', value: 3 })
  expect(variable!.id).not.toBe('lives')
  expect(copy.blocks.getBlock('reporter')!.fields.VARIABLE!.id).toBe(variable!.id)
  expect(cat.blocks.getBlock('reporter')!.fields.VARIABLE!.id).toBe('lives')
  expect(copy.sprite.costumes[0]).not.toBe(cat.sprite.costumes[0])
})

test('the pointer clicks the target under it: on the press, or on the release when it may be dragged', () => {
  const { vm, runtime, renderer, stage, cat } = smallProject()
  const pick = vi.spyOn(renderer, 'pick').mockImplementation(() => cat.drawableID!)
  const clicks: string[] = []
  vi.spyOn(runtime, 'startHats').mockImplementation((opcode, _fields, target) => {
    clicks.push(`${opcode} ${target!.id}`)
    return []
  })
  const canvas = { canvasWidth: 480, canvasHeight: 360 }
  const post = (isDown: boolean, wasDragged = false) => {
    clicks.length = 0
    vm.postIOData('mouse', { x: 360, y: 90, ...canvas, isDown, wasDragged })
    return clicks.length
  }
  // One click counts as two, because both the sprite's and the stage's hat are started for the
  // picked target.
  expect([post(true), post(false)]).toEqual([2, 0])
  cat.setDraggable(true)
  // Now the press is silent and the release clicks, except for the last release, which ended a
  // drag.
  expect([post(true), post(false), post(true), post(false, true)]).toEqual([0, 2, 0, 0])
  const { mouse } = runtime.ioDevices
  expect([mouse!.getScratchX(), mouse!.getScratchY()]).toEqual([240, 180])
  vm.postIOData('mouse', { x: 700, y: 0, ...canvas })
  expect([mouse!.getScratchX(), mouse!.getScratchY()]).toEqual([480, 180])
  // A mirrored IDE has a canvas of another size.
  Object.assign(renderer, { canvas: { clientWidth: 960, clientHeight: 180 } })
  pick.mockImplementation(() => -1)
  // The canvas is shown twice as wide and half as high as the sample says, so 360, 90 is picked at
  // 720, 45. Nothing lies there, and the stage gets the click.
  post(true)
  expect(pick).toHaveBeenLastCalledWith(720, 45)
  expect(clicks).toEqual([`event_whenthisspriteclicked ${stage.id}`, `event_whenstageclicked ${stage.id}`])
})
