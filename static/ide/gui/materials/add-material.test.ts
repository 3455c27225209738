// @vitest-environment jsdom
import { expect, test } from 'vitest'
import type { PictureMaterial } from '../store/library'
import { costumeOf } from './add-material'

// The numbers in json are a centre only for an SVG costume: [48, 50] stays. Otherwise they are a
// size and get halved: 96 by 101 gives 48 and 50.5, and the SVG backdrop of 960 by 720 gives 480
// and 360. A missing third number means resolution 1.
test.for<[string, PictureMaterial['type'], file: string, PictureMaterial['json'], object]>([
  ['a vector costume knows its centre', 'CHARACTER', 'a.svg', [48, 50], { x: 48, y: 50, resolution: 1 }],
  ['a bitmap costume its size', 'CHARACTER', 'a.png', [96, 101, 2], { x: 48, y: 50.5, resolution: 2 }],
  ['a backdrop its size', 'BACKGROUND', 'a.svg', [960, 720, 1], { x: 480, y: 360, resolution: 1 }],
  ['nothing is nothing', 'BACKGROUND', 'a.png', [0, 0], { x: 0, y: 0, resolution: 1 }],
  ['the picture has to tell', 'CHARACTER', 'a.png', undefined, { x: undefined, y: undefined, resolution: 1 }],
])('%s', ([, type, material_url, json, expected]) => {
  // No name is given, so the costume has to take the title.
  const costume = costumeOf({ type, title: '猫', material_url, json })
  const { name, rotationCenterX: x, rotationCenterY: y, bitmapResolution: resolution } = costume
  expect({ x, y, resolution }).toEqual(expected)
  expect(name).toBe('猫')
})
