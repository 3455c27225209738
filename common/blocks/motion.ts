/*
 * Describes the blocks that move, turn and glide a sprite, and the reporters of its position and
 * direction. Going, gliding or pointing to a target leaves the choice to one of three shadow menus
 * at the end, which offer fixed entries first and then the sprites of the open project.
 */
import { dropdown, input, menuOf, number, options, rowsOf } from './row'

const row = rowsOf('motion')
/**
 * In each menu here the field bears the name of the input that the menu sits in, such as TO for
 * both.
 */
const menu = menuOf('motion')

/**
 * The target menus write their message ids by hand, since `options` would turn "_mouse_" into
 * MOTION_GOTO_MOUSE, not MOTION_GOTO_POINTER. The rotation styles do go through it: "don't rotate"
 * becomes MOTION_STYLE_DON_T_ROTATE, as the apostrophe and the space each turn into an underscore.
 * TOWARDS is a field in motion_turnorientation but an input in motion_pointtowards, so a name has
 * its meaning only together with the opcode.
 */
export const motionRows = [
  row('motion_movesteps', 'stack', number('STEPS', 50)),
  row('motion_turnright', 'stack', number('DEGREES', 90)),
  row('motion_turnleft', 'stack', number('DEGREES', 90)),
  row(
    'motion_turnorientation',
    'stack',
    dropdown('TOWARDS', [
      { text: 'MOTION_TURN_LEFT', value: '_left_' },
      { text: 'MOTION_TURN_RIGHT', value: '_right_' },
    ]),
    number('DEGREES', 90),
  ),
  row('motion_goto', 'stack', input('TO', 'motion_goto_menu')),
  row('motion_gotoxy', 'stack', number('X', 0), number('Y', 0)),
  row('motion_glideto', 'stack', number('SECS', 1), input('TO', 'motion_glideto_menu')),
  row('motion_glidesecstoxy', 'stack', number('SECS', 1), number('X', 0), number('Y', 0)),
  row('motion_glidemovesteps', 'stack', number('SECS', 1), number('STEPS', 50)),
  row('motion_glidedirection', 'stack', number('SECS', 1), number('DEGREES', 90)),
  row('motion_pointindirection', 'stack', input('DIRECTION', 'math_angle', 90)),
  row('motion_pointtowards', 'stack', input('TOWARDS', 'motion_pointtowards_menu')),
  row('motion_changexby', 'stack', number('DX', 10)),
  row('motion_setx', 'stack', number('X', 0)),
  row('motion_changeyby', 'stack', number('DY', 10)),
  row('motion_sety', 'stack', number('Y', 0)),
  row('motion_ifonedgebounce', 'stack'),
  row(
    'motion_setrotationstyle',
    'stack',
    dropdown('STYLE', options('MOTION_STYLE', 'left-right', "don't rotate", 'all around')),
  ),
  { ...row('motion_xposition', 'number'), monitor: { id: 'xposition', perSprite: true } },
  { ...row('motion_yposition', 'number'), monitor: { id: 'yposition', perSprite: true } },
  { ...row('motion_direction', 'number'), monitor: { id: 'direction', perSprite: true } },

  menu('motion_goto_menu', {
    field: 'TO',
    kind: 'dropdown',
    options: [
      { text: 'MOTION_GOTO_POINTER', value: '_mouse_' },
      { text: 'MOTION_GOTO_RANDOM', value: '_random_' },
    ],
    list: 'sprites',
  }),
  menu('motion_glideto_menu', {
    field: 'TO',
    kind: 'dropdown',
    options: [
      { text: 'MOTION_GLIDETO_POINTER', value: '_mouse_' },
      { text: 'MOTION_GLIDETO_RANDOM', value: '_random_' },
    ],
    list: 'sprites',
  }),
  menu('motion_pointtowards_menu', {
    field: 'TOWARDS',
    kind: 'dropdown',
    options: [{ text: 'MOTION_POINTTOWARDS_POINTER', value: '_mouse_' }],
    list: 'sprites',
  }),
] as const
