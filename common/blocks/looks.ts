/*
 * Describes the blocks for speech, costumes, backdrops, size, effects and layers. Choices that
 * several rows share are made once at the top, so those rows offer the same stored values.
 * Costumes and backdrops to switch to are chosen in two shadow menus at the end, which take
 * entries from the open project.
 */
import { dropdown, input, menuOf, number, options, rowsOf, text } from './row'

const row = rowsOf('looks')
const menu = menuOf('looks')

/**
 * Stored in capitals, as given here; the message id is built from the same word, so "GHOST" reads
 * LOOKS_EFFECT_GHOST.
 */
const effects = options(
  'LOOKS_EFFECT',
  'COLOR',
  'FISHEYE',
  'WHIRL',
  'PIXELATE',
  'MOSAIC',
  'BRIGHTNESS',
  'GHOST',
)
/**
 * "SIZE" becomes LOOKS_SIZE, which is also the message id of the looks_size reporter, so a change
 * to that text shows in both.
 */
const dimensions = options('LOOKS', 'SIZE', 'WIDTH', 'HEIGHT')
const numberOrName = options('LOOKS_NUMBERNAME', 'number', 'name')

/**
 * The backdrop menu puts next, previous and random before the project's own backdrops, while the
 * costume menu has the list alone. The costume reporter has a monitor for each sprite, the
 * backdrop reporter one for all. LOOKS_HELLO and LOOKS_HMM are message ids, not the words that the
 * inputs show.
 */
export const looksRows = [
  row('looks_sayforsecs', 'stack', text('MESSAGE', 'LOOKS_HELLO'), number('SECS', 2)),
  row('looks_say', 'stack', text('MESSAGE', 'LOOKS_HELLO')),
  row('looks_thinkforsecs', 'stack', text('MESSAGE', 'LOOKS_HMM'), number('SECS', 2)),
  row('looks_think', 'stack', text('MESSAGE', 'LOOKS_HMM')),
  row('looks_subtitleforsecs', 'stack', text('MESSAGE', 'LOOKS_HELLO'), number('SECS', 2)),
  row('looks_subtitle', 'stack', text('MESSAGE', 'LOOKS_HELLO')),
  row('looks_subtitle2hide', 'stack'),
  row('looks_switchcostumeto', 'stack', input('COSTUME', 'looks_costume')),
  row('looks_nextcostume', 'stack'),
  row('looks_switchbackdropto', 'stack', input('BACKDROP', 'looks_backdrops')),
  row('looks_switchbackdroptoandwait', 'stack', input('BACKDROP', 'looks_backdrops')),
  row('looks_nextbackdrop', 'stack'),
  row('looks_changesizeby', 'stack', number('CHANGE', 10)),
  row('looks_setsizeto', 'stack', number('SIZE', 100)),
  row('looks_changewhby', 'stack', dropdown('WIDTHHEIGHT', dimensions), number('CHANGE', 10)),
  row('looks_setwhto', 'stack', dropdown('WIDTHHEIGHT', dimensions), number('SIZE', 100)),
  row('looks_changeeffectby', 'stack', dropdown('EFFECT', effects), number('CHANGE', 25)),
  row('looks_seteffectto', 'stack', dropdown('EFFECT', effects), number('VALUE', 0)),
  row('looks_cleargraphiceffects', 'stack'),
  row('looks_show', 'stack'),
  row('looks_hide', 'stack'),
  row('looks_gotofrontback', 'stack', dropdown('FRONT_BACK', options('LOOKS_LAYER', 'front', 'back'))),
  row(
    'looks_goforwardbackwardlayers',
    'stack',
    dropdown('FORWARD_BACKWARD', options('LOOKS_LAYER', 'forward', 'backward')),
    input('NUM', 'math_integer', 1),
  ),
  {
    ...row('looks_costumenumbername', 'number', dropdown('NUMBER_NAME', numberOrName)),
    monitor: { id: 'costumenumbername', perSprite: true },
  },
  {
    ...row('looks_backdropnumbername', 'number', dropdown('NUMBER_NAME', numberOrName)),
    monitor: { id: 'backdropnumbername', perSprite: false },
  },
  { ...row('looks_size', 'number'), monitor: { id: 'size', perSprite: true } },

  menu('looks_costume', { field: 'COSTUME', kind: 'dropdown', list: 'costumes' }),
  menu('looks_backdrops', {
    field: 'BACKDROP',
    kind: 'dropdown',
    options: [
      { text: 'LOOKS_NEXTBACKDROP', value: 'next backdrop' },
      { text: 'LOOKS_PREVIOUSBACKDROP', value: 'previous backdrop' },
      { text: 'LOOKS_RANDOMBACKDROP', value: 'random backdrop' },
    ],
    list: 'backdrops',
  }),
] as const
