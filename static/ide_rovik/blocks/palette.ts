/*
 * Lists the blocks that the robot's palette offers and turns the list into toolbox XML. The
 * categories hold little more than opcodes; rowOf finds the row for each of them while the XML is
 * written. A block is therefore described in the tables of rows, and only its place in the palette
 * is decided here.
 */
import { blockRow } from '#common/blocks/table'
import { categoryXml, type PaletteCategory, sep, separator, toolboxXml } from '#ide/blocks/palette-xml'
import { robotRows } from './rows'

/**
 * Shared by all categories but Rovik, which repeats its main colour instead.
 */
const secondaryColour = '#2d305d'

/**
 * Names of the form %{BKY_…} are references to Blockly messages, so they follow the language,
 * while "Rovik" is the same in each. The variables category has a custom key, by which Blockly has
 * its content made at run time, so it lists no blocks.
 */
const categories: PaletteCategory[] = [
  {
    name: '%{BKY_CATEGORY_CONTROL}',
    id: 'control',
    colour: '#12b39e',
    secondaryColour,
    items: [
      'control_wait',
      sep,
      'control_repeat',
      { type: 'control_forever', id: 'forever' },
      sep,
      'control_if',
      'control_if_else',
      { type: 'control_wait_until', id: 'wait_until' },
      { type: 'control_repeat_until', id: 'repeat_until' },
      sep,
    ],
  },
  {
    name: '%{BKY_CATEGORY_OPERATORS}',
    id: 'operators',
    colour: '#DEBF45',
    secondaryColour,
    items: [
      'operator_arith',
      sep,
      'operator_random',
      sep,
      'operator_compare',
      sep,
      'operator_and',
      'operator_or',
      'operator_not',
      sep,
      'operator_join',
      'operator_letter_of',
      'operator_length',
      sep,
      'operator_mod',
      'operator_round',
      sep,
      'operator_mathop',
      sep,
      'operator_power',
      sep,
    ],
  },
  {
    name: 'Rovik',
    id: 'rovik',
    colour: '#1A62E7',
    secondaryColour: '#1A62E7',
    items: [
      'rovik_start',
      'rovik_led_color_1_set',
      'rovik_led_color_select',
      sep,
      'rovik_buzzer_tone_set',
      'rovik_buzzer_tone_set_custom',
      sep,
      'rovik_motor1_speed_set',
      'rovik_motor2_speed_set',
      sep,
      'rovik_bluetooth_name_set',
      'rovik_bluetooth_send_str',
      'rovik_bluetooth_send_data',
      'rovik_bluetooth_send_version',
      'rovik_bluetooth_set_color',
      'rovik_bluetooth_send_rebackCmd',
      'rovik_bluetooth_send_distance',
      'rovik_bluetooth_get_cmd',
      'rovik_bluetooth_choose_cmd',
      'rovik_matrixLed_show_num',
      'rovik_matrixLed_show_str',
      'rovik_matrixLed_pos_onoff',
      'rovik_matrixLed_show_time',
      'rovik_matrix_draw',
      sep,
      'rovik_choose_Ext_mode',
      'rovik_check_color',
      'rovik_Ex1_get_accel',
      'rovik_Ex1_get_gyro',
      'rovik_Ex_digital_output',
      'rovik_Ex_digital_Read',
      'rovik_Ex_analog_read',
      'rovik_get_temperature',
      'rovik_ir_pressed',
      'rovik_ir_longpressed',
      'rovik_linefollow_read',
      'rovik_obstacleSensor1_read',
      'rovik_obstacleSensor2_read',
      'rovik_ultrasonic_read',
    ],
  },
  {
    name: '%{BKY_CATEGORY_VARIABLES}',
    id: 'variables',
    colour: '#a99942',
    secondaryColour,
    custom: 'VARIABLE',
    items: [sep],
  },
]

/**
 * The robot's rows go before the shared ones. operator_compare is thus found here with the robot's
 * "==", while control_wait is not among them and comes from blockRow.
 */
const own = new Map(robotRows.map(row => [row.opcode, row]))
const rowOf = (opcode: string) => own.get(opcode) ?? blockRow(opcode)

/** The robot's palette, in the current language. It is the same for every target. */
export function makeRobotToolbox(): string {
  return toolboxXml([...categories.map(category => categoryXml(category, rowOf)), separator])
}
