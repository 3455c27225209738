/*
 * Describes the blocks that report what goes on around a program, such as touching, distances,
 * keys, mouse, loudness and time, and the one that asks a question. A target or a key is an input
 * whose shadow is one of the menus at the end, so a reporter can be dropped there; fixed choices
 * such as PROPERTY are fields on the block itself. The monitors here are each one for all sprites.
 */
import { keys } from './event'
import { dropdown, input, menuOf, options, rowsOf, text } from './row'

const row = rowsOf('sensing')
/**
 * The key menu uses the very array that event_whenkeypressed has, so a key added in event.ts is
 * offered in both.
 */
const menu = menuOf('sensing')

/**
 * "costume #" would give SENSING_OF_COSTUME_, but messageId cuts off the last underscore; "costume
 * name" becomes SENSING_OF_COSTUME_NAME, so the two stay apart. In the menu for sensing_of,
 * withoutProject replaces the options as well as the list, which is why "_stage_" stands there a
 * second time. Of the three menus for touching, distance and direction, only the first offers
 * "_edge_".
 */
export const sensingRows = [
  row('sensing_spritevisible', 'boolean'),
  row('sensing_touchingobject', 'boolean', input('TOUCHINGOBJECTMENU', 'sensing_touchingobjectmenu')),
  row('sensing_touchingcolor', 'boolean', input('COLOR', 'colour_picker')),
  row(
    'sensing_coloristouchingcolor',
    'boolean',
    input('COLOR', 'colour_picker'),
    input('COLOR2', 'colour_picker'),
  ),
  row('sensing_distanceto', 'number', input('DISTANCETOMENU', 'sensing_distancetomenu')),
  row('sensing_directionto', 'number', input('DIRECTIONTOMENU', 'sensing_directiontomenu')),
  row('sensing_askandwait', 'stack', text('QUESTION', 'SENSING_ASK_TEXT')),
  { ...row('sensing_answer', 'text'), monitor: { id: 'answer', perSprite: false } },
  row('sensing_speech2text', 'stack'),
  { ...row('sensing_text', 'number'), monitor: { id: 'speechtext', perSprite: false } },
  row('sensing_keypressed', 'boolean', input('KEY_OPTION', 'sensing_keyoptions')),
  row('sensing_mousedown', 'boolean'),
  row('sensing_mousex', 'number'),
  row('sensing_mousey', 'number'),
  row(
    'sensing_setdragmode',
    'stack',
    dropdown('DRAG_MODE', options('SENSING_DRAGMODE', 'draggable', 'not draggable')),
  ),
  { ...row('sensing_loudness', 'number'), monitor: { id: 'loudness', perSprite: false } },
  { ...row('sensing_timer', 'number'), monitor: { id: 'timer', perSprite: false } },
  row('sensing_resettimer', 'stack'),
  row(
    'sensing_of',
    'text',
    dropdown(
      'PROPERTY',
      options(
        'SENSING_OF',
        'x position',
        'y position',
        'direction',
        'costume #',
        'costume name',
        'size',
        'volume',
      ),
    ),
    input('OBJECT', 'sensing_of_object_menu'),
  ),
  {
    ...row(
      'sensing_current',
      'number',
      dropdown(
        'CURRENTMENU',
        options('SENSING_CURRENT', 'YEAR', 'MONTH', 'DATE', 'DAYOFWEEK', 'HOUR', 'MINUTE', 'SECOND'),
      ),
    ),
    monitor: { id: 'current', perSprite: false },
  },
  row('sensing_dayssince2000', 'number'),
  { ...row('sensing_username', 'text'), monitor: { id: 'username', perSprite: false } },

  menu('sensing_touchingobjectmenu', {
    field: 'TOUCHINGOBJECTMENU',
    kind: 'dropdown',
    options: [
      { text: 'SENSING_TOUCHINGOBJECT_POINTER', value: '_mouse_' },
      { text: 'SENSING_TOUCHINGOBJECT_EDGE', value: '_edge_' },
    ],
    list: 'sprites',
  }),
  menu('sensing_distancetomenu', {
    field: 'DISTANCETOMENU',
    kind: 'dropdown',
    options: [{ text: 'SENSING_DISTANCETO_POINTER', value: '_mouse_' }],
    list: 'sprites',
  }),
  menu('sensing_directiontomenu', {
    field: 'DIRECTIONTOMENU',
    kind: 'dropdown',
    options: [{ text: 'SENSING_DIRECTIONTO_POINTER', value: '_mouse_' }],
    list: 'sprites',
  }),
  menu('sensing_keyoptions', dropdown('KEY_OPTION', keys)),
  menu('sensing_of_object_menu', {
    field: 'OBJECT',
    kind: 'dropdown',
    options: [{ text: 'SENSING_OF_STAGE', value: '_stage_' }],
    list: 'sprites',
    withoutProject: [
      { text: 'Sprite1', value: 'Sprite1' },
      { text: 'Stage', value: '_stage_' },
    ],
  }),
] as const
