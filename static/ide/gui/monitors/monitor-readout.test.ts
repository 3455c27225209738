/*
 * Checks how a monitor is labelled, coloured by category, switched between modes and how its value
 * is written. One table runs each opcode through both the readout and its modes, with Chinese
 * texts; the other tests cover sprite names, fallbacks, the order of modes and number formatting.
 */
import { expect, test } from 'vitest'
import { zhCn } from '#ide/blocks/messages/zh-cn'
import { modesOf, nextMode } from './modes'
import { monitorReadout, valueText } from './monitor-readout'

const translated = (id: string, fallback: string) => (zhCn as Record<string, string>)[id] ?? fallback
const fallback = (_id: string, text: string) => text

test.each([
  ['data_variable', { VARIABLE: '分数' }, '分数', 'data', 3],
  ['data_listcontents', { LIST: '名单' }, '名单', 'list', 1],
  ['data_variable_cloud', { CLOUD_VARIABLE: '最高分' }, '☁最高分', 'data_cloud', 2],
  ['data_listcontents_cloud', { CLOUD_LIST: '留言' }, '☁留言', 'list_cloud', 1],
  ['data_online_count', { CLOUD_VARIABLE: '在线人数' }, '☁在线人数', 'data_cloud', 2],
  ['looks_costumenumbername', { NUMBER_NAME: 'number' }, '造型 编号', 'looks', 2],
  ['looks_backdropnumbername', { NUMBER_NAME: 'name' }, '背景 名称', 'looks', 2],
  ['sensing_current', { CURRENTMENU: 'YEAR' }, '年', 'sensing', 2],
  ['motion_xposition', {}, 'x 坐标', 'motion', 2],
  ['wedo2_distance', {}, 'wedo2_distance', 'extension', 2],
])('%s', (opcode, params, label, category, modes) => {
  expect(monitorReadout({ opcode, params, spriteName: null }, translated)).toEqual({ label, category })
  expect(modesOf(opcode)).toHaveLength(modes)
})

test('a sprite’s own value names the sprite; texts that a language lacks have a fallback', () => {
  const record = { opcode: 'sensing_current', params: { CURRENTMENU: 'DAYOFWEEK' }, spriteName: 'Cat' }
  // With no translation the lowercased unit 'dayofweek' comes back, which the label writes as
  // three words.
  expect(monitorReadout(record, fallback).label).toBe('Cat: day of week')
})

test('double clicks lead round the modes that a value has', () => {
  const round = (opcode: string) =>
    (['default', 'large', 'slider', 'list'] as const).map(mode => nextMode(opcode, mode))
  // After the last mode the index wraps to 0. 'list' is not among these modes, so indexOf gives -1
  // and the next one is again the first, 'default'.
  expect(round('data_variable')).toEqual(['large', 'slider', 'default', 'default'])
  expect(round('sensing_timer')).toEqual(['large', 'default', 'default', 'default'])
})

test('values as they are shown', () => {
  // 0.1 + 0.2 is rounded to six decimals and loses its trailing zeros; the text '0.10' is no
  // number and keeps its zero.
  expect([0.1 + 0.2, 1e21, true, '0.10', ''].map(valueText)).toEqual(['0.3', '1e+21', 'true', '0.10', ''])
})
