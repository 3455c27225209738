/*
 * Describes the blocks that the robot adds to the shared ones, and the few shared ones that it
 * needs in another form. Small helpers make the arguments, row() fills in what the robot's own
 * blocks have in common, and table gathers everything. From table come both the plain list, which
 * the palette searches by opcode, and the type of the opcodes. The numbers behind the dropdowns
 * are stored as text.
 */
import {
  type Arg,
  type BlockRow,
  dropdown,
  input,
  literals,
  number,
  type Option,
  rowsOf,
  type Shape,
  stack,
  text,
} from '#common/blocks/row'
import { blockRow } from '#common/blocks/table'
import { facePositions } from './face'
import { notes } from './notes'
import { remoteKeys } from './remote-keys'

/**
 * The type parameter keeps the opcode as a literal type, which RobotOpcode is built from. The
 * arguments follow the places in the message: in ROVIK_COLOR_SELECT the LED is %1 and the colour
 * %2.
 */
function row<const O extends string>(
  opcode: O,
  shape: Shape,
  message: string | string[],
  ...args: Arg[]
): BlockRow & { readonly opcode: O } {
  // flat() lets a block have one message or several: a single text becomes a list of one, and the
  // three of rovik_start stay a list of three.
  return { opcode, category: 'rovik', colour: '#1A62E7', shape, message: [message].flat(), args }
}

/** Options by the ends of their message ids: `choices({ HALF: 500 })` reads ROVIK_HALF and stores "500". */
const choices = (values: Record<string, number>): Option[] =>
  Object.entries(values).map(([name, value]) => ({ text: `ROVIK_${name}`, value: `${value}` }))

/**
 * Shared by the three LED blocks, so that a stored value picks the same lights in each; "0" stands
 * for all of them.
 */
const led = dropdown('mode', [{ text: 'ROVIK_LED_ALL', value: '0' }, ...literals('1', '2')])
/**
 * Handed to map() by name, which is fine only as long as it takes one parameter: map() also passes
 * the index. That is why number(name, 0) is wrapped in a function further down; otherwise the
 * index would become its second argument.
 */
const slider = (field: string): Arg => ({ field, kind: 'slider', value: '100', min: 0, max: 255 })
/**
 * The same numbers as in the commands below, hence the jump from 4 to 8 for STOP.
 */
const replies = choices({ AHEAD: 1, BACK: 2, TURN_LEFT: 3, TURN_RIGHT: 4, STOP: 8 })
/**
 * The numbers are what a project stores, so a new command needs a new number, and the old ones
 * have to stay. They hold for this list only: LIGHT_ON is 9 here but 1 in the block that switches
 * a light of the matrix.
 */
const commands = choices({
  AHEAD: 1,
  BACK: 2,
  TURN_LEFT: 3,
  TURN_RIGHT: 4,
  TURN_LEFT_SLOW: 5,
  TURN_LEFT_RIGHT: 6,
  AHEAD_SLOW: 7,
  STOP: 8,
  LIGHT_ON: 9,
  LIGHT_OFF: 10,
  HONK: 11,
  HONK_LONG: 12,
  READ_VERSION: 13,
  SET_RGB_LIGHT: 14,
})
/**
 * Three numbers in a row from the given one: axes(1) gives 1, 2, 3 for acceleration and axes(4)
 * gives 4, 5, 6 for the gyroscope, so the two do not overlap.
 */
const axes = (first: number) =>
  ['X', 'Y', 'Z'].map((axis, index) => ({ text: axis, value: `${first + index}` }))
/**
 * Shown as D1 but stored as the bare number, as Arduino code names a digital pin.
 */
const d1 = { text: 'D1', value: '1' }
/**
 * For the two digital blocks. The analog and temperature blocks have lists of their own, since
 * they offer other pins.
 */
const digitalPin = dropdown('pin', [...literals('A4', 'A5'), d1])

/**
 * The order here does not matter to the palette, which has its own. The line-follower states are
 * numbered by their index, which counts S1 as 2 and S2 as 1 when "in": S1_IN_S2_OUT is 2. The
 * input of rovik_matrix_draw accepts numbers only, so the matrix row near the end has to keep the
 * shape "number" to fit. The closing "as const satisfies" checks the rows without widening their
 * opcodes.
 */
const table = [
  row(
    'rovik_start',
    'hat',
    ['ROVIK_MAIN', 'ROVIK_START', 'ROVIK_LOOP'],
    stack('SUBSTACK'),
    stack('SUBSTACK2'),
  ),

  row(
    'rovik_led_color_set',
    'stack',
    'ROVIK_LED_COLOR',
    led,
    ...['valueRed', 'valueGreen', 'valueBlue'].map(slider),
  ),
  row(
    'rovik_led_color_1_set',
    'stack',
    'ROVIK_LED_COLOR_ARG',
    led,
    ...['valueRed', 'valueGreen', 'valueBlue'].map(name => number(name, 0)),
  ),
  row('rovik_led_color_select', 'stack', 'ROVIK_COLOR_SELECT', led, input('color', 'field_colour')),

  row(
    'rovik_buzzer_tone_set',
    'stack',
    'ROVIK_BUZZER',
    dropdown('note', notes),
    dropdown(
      'beats',
      choices({ HALF: 500, QUARTER: 250, EIGHTH: 125, WHOLE: 1000, DOUBLE: 2000, LONG: 5000, ZERO: 0 }),
    ),
  ),
  row('rovik_buzzer_tone_set_custom', 'stack', 'ROVIK_BUZZER_CUSTOM', number('note', 0), number('beats', 0)),

  row('rovik_motor1_speed_set', 'stack', 'ROVIK_MOTOR1_SPEED', number('speed', 0)),
  row('rovik_motor2_speed_set', 'stack', 'ROVIK_MOTOR2_SPEED', number('speed', 0)),

  row('rovik_bluetooth_name_set', 'stack', 'ROVIK_BLUETOOTH_NAME', text('value', 'Rovik')),
  row('rovik_bluetooth_send_str', 'stack', 'ROVIK_BLUETOOTH_SEND_STR', text('value', 'Hello')),
  row('rovik_bluetooth_send_data', 'stack', 'ROVIK_BLUETOOTH_SEND_DATA', number('value', 0)),
  row('rovik_bluetooth_send_version', 'stack', 'ROVIK_BLUETOOTH_SEND_VERSION'),
  row('rovik_bluetooth_set_color', 'stack', 'ROVIK_BLUETOOTH_SET_COLOR'),
  row('rovik_bluetooth_send_rebackCmd', 'stack', 'ROVIK_BLUETOOTH_SEND_REPLY', dropdown('mode', replies)),
  row('rovik_bluetooth_send_distance', 'stack', 'ROVIK_BLUETOOTH_SEND_DISTANCE'),
  row('rovik_bluetooth_get_cmd', 'stack', 'ROVIK_BLUETOOTH_GET_CMD'),
  row('rovik_bluetooth_choose_cmd', 'boolean', 'ROVIK_BLUETOOTH_CHOOSE_CMD', dropdown('mode', commands)),

  row(
    'rovik_matrixLed_show_num',
    'stack',
    'ROVIK_MATRIXLED_SHOW_NUM',
    dropdown('pos', literals(...facePositions)),
    number('value', 0),
  ),
  row(
    'rovik_matrixLed_show_str',
    'stack',
    'ROVIK_MATRIXLED_SHOW_STR',
    number('posx', 0),
    number('posy', 0),
    text('str', 'Hi'),
  ),
  row(
    'rovik_matrixLed_pos_onoff',
    'stack',
    'ROVIK_MATRIXLED_POS_ON_OFF',
    number('posx', 0),
    number('posy', 0),
    dropdown('str', choices({ LIGHT_ON: 1, LIGHT_OFF: 0 })),
  ),
  row(
    'rovik_matrixLed_show_time',
    'stack',
    'ROVIK_MATRIXLED_SHOW_TIME',
    number('hour', 12),
    number('minute', 0),
  ),
  row('rovik_matrix_draw', 'stack', 'ROVIK_MATRIXLED_SHOW_LED', number('posx', 0), number('posy', 0), {
    ...input('matrixled', 'matrix'),
    check: 'Number',
  }),

  row(
    'rovik_choose_Ext_mode',
    'stack',
    'ROVIK_CHOOSE_EXT_MODE',
    dropdown('workmode', choices({ COLOR_MODE: 1, ACC_MODE: 2 })),
  ),
  row(
    'rovik_check_color',
    'boolean',
    'ROVIK_CHOOSE_CHECK_COLOR',
    dropdown('color', choices({ COLOR_RED: 1, COLOR_GREEN: 2, COLOR_BLUE: 3, COLOR_BLACK: 5 })),
  ),
  row('rovik_Ex1_get_accel', 'number', 'ROVIK_GET_ACCEL', dropdown('value', axes(1))),
  row('rovik_Ex1_get_gyro', 'number', 'ROVIK_GET_GYRO', dropdown('value', axes(4))),

  row(
    'rovik_Ex_digital_output',
    'stack',
    'ROVIK_EX_DIGITAL_OUTPUT',
    digitalPin,
    // The ids say the contrary of what the student reads.
    dropdown('mode', [
      { text: 'ARDUINO_DIGITAL_LOW', value: '0' },
      { text: 'ARDUINO_DIGITAL_HIGH', value: '1' },
    ]),
  ),
  row('rovik_Ex_digital_Read', 'boolean', 'ROVIK_EX_DIGITAL_READ', digitalPin),
  row('rovik_Ex_analog_read', 'number', 'ROVIK_EX_ANALOG_READ', dropdown('pin', literals('A4', 'A5', 'A7'))),
  row('rovik_get_temperature', 'number', 'ROVIK_GET_TEMPERATURE', dropdown('pin', [...literals('A5'), d1])),

  row('rovik_ir_pressed', 'boolean', 'ROVIK_IR_PRESSED', dropdown('ir_key', remoteKeys)),
  row('rovik_ir_longpressed', 'boolean', 'ROVIK_IR_LONGPRESSED', dropdown('ir_key', remoteKeys)),
  row(
    'rovik_linefollow_read',
    'boolean',
    'ROVIK_LINEFOLLOW',
    dropdown(
      'linefollow',
      ['S1_OUT_S2_OUT', 'S1_OUT_S2_IN', 'S1_IN_S2_OUT', 'S1_IN_S2_IN'].map((state, index) => ({
        text: `ROVIK_LINEFOLLOW_${state}`,
        value: `${index}`,
      })),
    ),
  ),
  row('rovik_obstacleSensor1_read', 'boolean', 'ROVIK_OBS1_READ'),
  row('rovik_obstacleSensor2_read', 'boolean', 'ROVIK_OBS2_READ'),
  row('rovik_ultrasonic_read', 'number', 'ROVIK_ULTRASONIC_READ'),

  {
    opcode: 'field_colour',
    category: 'pen',
    shape: 'number',
    shadow: true,
    message: ['%1'],
    args: [{ field: 'uicolor', kind: 'colour', value: '#fdd000' }],
  },
  // The face takes numbers only, and a pattern counts as one.
  { ...blockRow('matrix'), shape: 'number' },
  // The sketch compares by "==", and so do the robot's projects.
  rowsOf('operators')(
    'operator_compare',
    'boolean',
    input('OPERAND1', 'math_number'),
    dropdown('OPERATOR', [...literals('>', '>='), { text: '=', value: '==' }, ...literals('<', '<=')]),
    input('OPERAND2', 'math_number'),
  ),
] as const satisfies readonly BlockRow[]

/** The robot's blocks, with their first values in the palette, and what they need. */
export const robotRows: readonly BlockRow[] = table

/**
 * Taken from table, so a new row adds its opcode by itself. robotRows would not do, as its
 * annotation keeps only what BlockRow says about an opcode.
 */
export type RobotOpcode = (typeof table)[number]['opcode']
