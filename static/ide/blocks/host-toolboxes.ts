// Hosts ask the library for these toolboxes; no workspace of ours shows them. What ours offers stands in
// `palette-contents.ts`.
import type { PaletteBlock, PaletteCategory, PaletteInput } from './palette-xml'
import { categoryXml, toolboxXml } from './palette-xml'

/** A number or a text to start with, or the opcode of a menu or picker. */
type Default = number | string | { picker: string } | PaletteInput

/**
 * The wrapper tells the opcode of a menu from a plain text: picker('field_slider') becomes the
 * shadow field_slider, while the bare text 'field_slider' would be typed into a text shadow.
 */
const picker = (name: string) => ({ picker: name })
/**
 * A number shadow with nothing in it, which no plain default gives: 0 becomes '0', and '' becomes
 * a text shadow. Its users spread it and add a field, or a value that replaces the empty one.
 */
const blank = { shadow: 'math_number', value: '' }

/**
 * Turns a default into the shadow that fills an input. The type of the default picks the shadow,
 * and numbers are written as text: 10 gives a math_number with '10', 'Hi' gives a text with 'Hi'.
 * A text of digits would therefore still get a text shadow.
 */
function inputOf(value: Default): PaletteInput {
  if (typeof value === 'number') return { shadow: 'math_number', value: String(value) }
  if (typeof value === 'string') return { shadow: 'text', value }
  // The checks above must come first, since `in` throws on a number or a text. An input that is
  // already complete is returned as it is, so the id or field it carries is kept.
  return 'picker' in value ? { shadow: value.picker } : value
}

/**
 * Sends each default through inputOf under its own input name, so { STEPS: 10 } becomes STEPS with
 * a math_number shadow of '10'. Without an id the key is still there but undefined; named fills
 * it, and a block used outside named goes without one.
 */
function block(type: string, inputs: Record<string, Default> = {}, id?: string): PaletteBlock {
  return {
    type,
    id,
    inputs: Object.fromEntries(Object.entries(inputs).map(([name, value]) => [name, inputOf(value)])),
  }
}

/** Blocks named after their opcode; one that stands as a text has the inputs of its row. */
function named(...blocks: (string | PaletteBlock)[]): PaletteBlock[] {
  // The id is written after the spread, because block leaves an undefined id on the item that
  // would otherwise win. An id given to block is kept, and the type steps in only where there is
  // none.
  return blocks.map(item =>
    typeof item === 'string' ? { type: item, id: item } : { ...item, id: item.id ?? item.type },
  )
}

/**
 * Gives the shadow itself an id, apart from that of the block around it: withId(0, 'movex') is a
 * math_number with '0' and the id movex. block runs the result through inputOf once more, which
 * changes nothing as it has no picker key.
 */
const withId = (value: number, id: string): PaletteInput => ({ ...inputOf(value), id })

/**
 * A reference that Blockly replaces with the message of that key, so the name follows the
 * language: motion gives %{BKY_CATEGORY_MOTION}. The key needs capitals, while the ids are in
 * small letters.
 */
const messageName = (id: string) => `%{BKY_CATEGORY_${id.toUpperCase()}}`

/**
 * The name is derived from the id unless one is passed, which is needed where the two differ, as
 * for data with the message of variables, or where the name is fixed, as for Rovik. Items are
 * taken over unchanged: a bare opcode here gets no id, unlike one that went through named.
 */
const category = (
  id: string,
  colour: string,
  secondaryColour: string,
  items: (string | PaletteBlock)[],
  name = messageName(id),
): PaletteCategory => ({ name, id, colour, secondaryColour, items })

/** The robot's blocks; the first document fills more of their inputs. */
function robotBlocks(full: boolean): PaletteBlock[] {
  // Gives the named inputs an empty text each, or no inputs at all when not full. With full,
  // texts('note', 'beats') is { note: '', beats: '' }, so both get a text shadow; without it the
  // spread adds nothing and those inputs are left out.
  const texts = (...names: string[]) => (full ? Object.fromEntries(names.map(name => [name, ''])) : {})
  // One object can serve all three colours, since inputOf makes a new shadow from it for each
  // input.
  const slider = picker('field_slider')
  // Defaults written out here are in both palettes; only those from texts, and the 100 of the
  // analog reading, depend on full. None of these blocks goes through named, so they carry no ids.
  return [
    block('rovik_start'),
    block('rovik_led_color_set', {
      ...texts('mode'),
      valueRed: slider,
      valueGreen: slider,
      valueBlue: slider,
    }),
    block('rovik_led_color_1_set', { ...texts('mode'), valueRed: 0, valueGreen: 0, valueBlue: 0 }),
    block('rovik_buzzer_tone_set', texts('note', 'beats')),
    block('rovik_motor1_speed_set', { speed: 0 }),
    block('rovik_motor2_speed_set', { speed: 0 }),
    block('rovik_bluetooth_name_set', { value: 'Rovik' }),
    block('rovik_bluetooth_send_str', { value: 'Hello' }),
    block('rovik_bluetooth_send_data', { value: 0 }),
    block('rovik_bluetooth_send_version'),
    block('rovik_bluetooth_set_color'),
    block('rovik_bluetooth_send_rebackCmd', texts('mode')),
    block('rovik_bluetooth_send_distance'),
    block('rovik_bluetooth_get_cmd'),
    block('rovik_bluetooth_choose_cmd', texts('mode')),
    block('rovik_matrixLed_show_num', { ...texts('pos'), value: 0 }),
    block('rovik_matrixLed_show_str', { posx: 0, posy: 0, str: 'Hi' }),
    block('rovik_matrixLed_pos_onoff', { posx: 0, posy: 0, ...texts('str') }),
    block('rovik_matrixLed_show_time', { hour: 12, minute: 0 }),
    block('rovik_matrix_led', { posx: 0, posy: 0, matrixled: picker('field_led_matrix') }),
    block('rovik_choose_Ext_mode', texts('workmode')),
    block('rovik_check_color', texts('color')),
    block('rovik_Ex1_get_accel', texts('value')),
    block('rovik_Ex1_get_gyro', texts('value')),
    block('rovik_Ex_digital_output', texts('pin', 'mode')),
    block('rovik_Ex_digital_Read', texts('pin')),
    block('rovik_Ex_analog_read', full ? { ...texts('pin'), value: 100 } : {}),
    block('rovik_get_temperature', texts('pin')),
    block('rovik_ir_pressed', texts('ir_key')),
    block('rovik_ir_longpressed', texts('ir_key')),
    block('rovik_linefollow_read', texts('linefollow')),
    block('rovik_obstacleSensor1_read'),
    block('rovik_obstacleSensor2_read'),
    block('rovik_ultrasonic_read'),
  ]
}

/**
 * Shared by the five comparisons, which is harmless because block only reads it and builds inputs
 * of its own.
 */
const emptyTexts = { OPERAND1: '', OPERAND2: '' }
/**
 * Both palettes hand these same attributes to toolboxXml, so their documents carry the same id.
 */
const documentAttributes = { id: 'toolbox-categories' }

/** The palette of a workspace that is made without one. */
export function makeDefaultToolbox(): string {
  // Built anew on each call. Most blocks go through named and have their opcode as id, but
  // sensing_directionto, the location blocks and the robot's stay outside it and get none. The
  // categories data and more have no items, only a custom key, by which Blockly finds what fills
  // such a category. Extensions adds attributes of its own.
  const categories: PaletteCategory[] = [
    category('motion', '#4C97FF', '#3373CC', [
      ...named(
        block('motion_movesteps', { STEPS: 10 }),
        block('motion_turnright', { DEGREES: 15 }),
        block('motion_turnleft', { DEGREES: 15 }),
        'motion_turnorientation',
        'motion_glidemovesteps',
        'motion_glidedirection',
        'motion_pointindirection',
        'motion_pointtowards',
        block('motion_gotoxy', { X: withId(0, 'movex'), Y: withId(0, 'movey') }),
        'motion_goto',
        block('motion_glidesecstoxy', { X: withId(0, 'glidex'), Y: withId(0, 'glidey') }),
        'motion_glideto',
        'motion_changexby',
        block('motion_setx', { X: withId(0, 'setx') }),
        'motion_changeyby',
        block('motion_sety', { Y: withId(0, 'sety') }),
        'motion_ifonedgebounce',
        'motion_setrotationstyle',
        'motion_xposition',
        'motion_yposition',
        'motion_direction',
      ),
    ]),
    category('looks', '#9966FF', '#774DCB', [
      ...named(
        'looks_show',
        'looks_hide',
        'looks_switchcostumeto',
        'looks_nextcostume',
        'looks_nextbackdrop',
        'looks_switchbackdropto',
        'looks_switchbackdroptoandwait',
        block('looks_changeeffectby', { CHANGE: 10 }),
        block('looks_seteffectto', { VALUE: 10 }),
        'looks_cleargraphiceffects',
        'looks_changesizeby',
        'looks_setsizeto',
        'looks_changewhby',
        'looks_setwhto',
        'looks_gotofrontback',
        'looks_goforwardbackwardlayers',
        'looks_costumenumbername',
        'looks_backdropnumbername',
        'looks_size',
      ),
    ]),
    category('sound', '#D65CD6', '#BD42BD', [
      ...named(
        'sound_play',
        'sound_playuntildone',
        'sound_stopallsounds4target',
        'sound_stopallsounds',
        'sound_changeeffectby',
        'sound_seteffectto',
        'sound_cleareffects',
        'sound_changevolumeby',
        'sound_setvolumeto',
        'sound_volume',
      ),
    ]),
    category('events', '#FFD500', '#CC9900', [
      ...named(
        'event_whenflagclicked',
        'event_whenkeypressed',
        'event_whenthisspriteclicked',
        'event_whenbackdropswitchesto',
        'event_whengreaterthan',
        'event_whenbroadcastreceived',
        'event_broadcast',
        'event_broadcastandwait',
      ),
    ]),
    category('control', '#FFAB19', '#CF8B17', [
      ...named(
        'control_wait',
        'control_repeat',
        'control_forever',
        'control_if',
        'control_if_else',
        'control_wait_until',
        'control_repeat_until',
        'control_stop',
        'control_start_as_clone',
        'control_create_clone_of',
        'control_delete_this_clone',
      ),
    ]),
    category('sensing', '#4CBFE6', '#2E8EB8', [
      ...named(
        'sensing_spritevisible',
        'sensing_touchingobject',
        'sensing_touchingcolor',
        'sensing_coloristouchingcolor',
        'sensing_distanceto',
      ),
      'sensing_directionto',
      ...named(
        'sensing_keypressed',
        'sensing_mousedown',
        'sensing_mousex',
        'sensing_mousey',
        'sensing_setdragmode',
        'sensing_loudness',
        'sensing_timer',
        'sensing_resettimer',
        'sensing_of',
        'sensing_current',
        'sensing_dayssince2000',
      ),
    ]),
    category('operators', '#40BF4A', '#389438', [
      ...named(
        'operator_arith',
        'operator_add',
        'operator_subtract',
        'operator_multiply',
        'operator_divide',
        'operator_random',
        block('operator_lt', emptyTexts),
        block('operator_lt_equals', emptyTexts),
        block('operator_equals', emptyTexts),
        block('operator_gt', emptyTexts),
        block('operator_gt_equals', emptyTexts),
        'operator_and',
        'operator_or',
        'operator_not',
        block('operator_join', { STRING1: 'hello', STRING2: 'world' }),
        block('operator_letter_of', { STRING: 'world' }),
        block('operator_length', { STRING: 'world' }),
        block('operator_contains', { STRING1: 'hello', STRING2: 'world' }),
        'operator_mod',
        'operator_round',
        'operator_mathop',
        'operator_power',
      ),
    ]),
    category('location', '#ff815f', '#debf45', [
      'location_whenlocationsuc',
      'location_whenlocationerr',
      'location_startlocation',
      block('location_getlocationinfo', { info: picker('location_info_menu') }),
      block('location_setscale', { scale: picker('location_scale_menu') }),
      'location_set_point',
      block('location_inputtransformation', {
        location: { ...blank, field: 'location' },
        menu: picker('location_transform_menu'),
      }),
    ]),
    { ...category('data', '#FF8C1A', '#DB6E00', [], messageName('variables')), custom: 'VARIABLE' },
    { ...category('more', '#FF6680', '#FF4D6A', [], messageName('myblocks')), custom: 'PROCEDURE' },
    category('rovik', '#1A62E7', '#1A62E7', robotBlocks(true), 'Rovik'),
    {
      ...category(
        'extensions',
        '#FF6680',
        '#FF4D6A',
        [
          ...named(
            'extension_pen_down',
            block('extension_music_drum', { NUMBER: 1 }),
            'extension_wedo_motor',
            'extension_wedo_hat',
            'extension_wedo_boolean',
          ),
          block(
            'extension_wedo_tilt_reporter',
            { TILT: picker('extension_wedo_tilt_menu') },
            'extension_wedo_reporter',
          ),
          ...named(
            'extension_music_reporter',
            block('extension_microbit_display', {
              MATRIX: { shadow: 'matrix', value: '0101010101100010101000100' },
            }),
          ),
        ],
        'Extensions',
      ),
      attributes: { iconURI: '../media/extensions/wedo2-block-icon.svg', showStatusButton: 'true' },
    },
  ]
  // The arrow passes on the category alone; map would otherwise hand its index to categoryXml as a
  // second argument.
  return toolboxXml(
    categories.map(item => categoryXml(item)),
    documentAttributes,
  )
}

/** A palette for the robot alone. */
export function makeRobotDefaultToolbox(): string {
  // Nothing here goes through named, so only the three blocks with an id of their own have one,
  // and it is shorter than the opcode: control_forever has forever. In operator_compare both
  // operands are number shadows, the first empty and the second with '50', which overrides the
  // empty value from blank. The category variables needs no name passed, as its id already leads
  // to the right message.
  const categories: PaletteCategory[] = [
    category('control', '#12b39e', '#2d305d', [
      'control_wait',
      'control_repeat',
      block('control_forever', {}, 'forever'),
      'control_if',
      'control_if_else',
      block('control_wait_until', {}, 'wait_until'),
      block('control_repeat_until', {}, 'repeat_until'),
    ]),
    category('operators', '#DEBF45', '#2d305d', [
      'operator_arith',
      'operator_random',
      block('operator_compare', {
        OPERAND1: { ...blank, field: 'TEXT' },
        OPERAND2: { ...blank, field: 'TEXT', value: '50' },
      }),
      'operator_and',
      'operator_or',
      'operator_not',
      block('operator_join', { STRING1: 'apple', STRING2: 'banana' }),
      block('operator_letter_of', { STRING: 'apple' }),
      block('operator_length', { STRING: 'apple' }),
      'operator_mod',
      'operator_round',
      'operator_mathop',
      'operator_power',
    ]),
    category('rovik', '#1A62E7', '#1A62E7', robotBlocks(false), 'Rovik'),
    { ...category('variables', '#a99942', '#2d305d', []), custom: 'VARIABLE' },
  ]
  // Gives the document as text, like the larger palette, with the categories in the order of the
  // list.
  return toolboxXml(
    categories.map(item => categoryXml(item)),
    documentAttributes,
  )
}
