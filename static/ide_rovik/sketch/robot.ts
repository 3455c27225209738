/*
 * Turns each robot block into C++ text for the sketch. Small readers fetch one argument from a
 * block, and `call`, `line`, `send` and `value` combine them into functions that run later, when a
 * block is generated. The table maps block types to such functions: statements give whole lines
 * with semicolon and line break, reporters give an expression with its order. The C++ functions
 * named here are defined in the support tables, so both sides must agree on names and on the order
 * of arguments.
 */
import type { Block } from 'blockly/core'
import { digitWidth } from '../blocks/face'
import { type BlockCode, Order, type Sketch } from './generator'

type Read = (block: Block, sketch: Sketch) => string

const number =
  (name: string): Read =>
  (block, sketch) =>
    sketch.number(block, name)
const text =
  (name: string): Read =>
  (block, sketch) =>
    sketch.text(block, name)
const option =
  (name: string): Read =>
  (block, sketch) =>
    sketch.option(block, name)

/**
 * Works in two steps: the table fixes the name and readers once, and the arguments are read anew
 * for each block, in the order of the C++ parameters.
 */
const call =
  (name: string, ...read: Read[]): Read =>
  (block, sketch) =>
    sketch.call(name, ...read.map(argument => argument(block, sketch)))
const line =
  (name: string, ...read: Read[]): Read =>
  (block, sketch) =>
    `${call(name, ...read)(block, sketch)};\n`
/**
 * A call holds together by itself, hence the order `atom`. The written return type keeps the pair
 * a tuple instead of an array of mixed items.
 */
const value =
  (read: Read) =>
  (block: Block, sketch: Sketch): [string, typeof Order.atom] => [read(block, sketch), Order.atom]

/** Sends a line over Bluetooth. */
const send =
  (read: Read): Read =>
  (block, sketch) => {
    sketch.need('bluetooth')
    // The line break sent by `println` marks the end of each message for the receiver.
    return `Serial.println(${read(block, sketch)});\n`
  }

/** A colour as its three parts. */
const parts = (colour: string) => [1, 3, 5].map(at => Number.parseInt(colour.slice(at, at + 2), 16) || 0)

export const robotCode: BlockCode = {
  statements: {
    rovik_led_color_set: line(
      'light',
      option('mode'),
      ...['valueRed', 'valueGreen', 'valueBlue'].map(option),
    ),
    rovik_led_color_1_set: line(
      'light',
      option('mode'),
      ...['valueRed', 'valueGreen', 'valueBlue'].map(number),
    ),
    rovik_led_color_select(block, sketch) {
      const colour = block.getInputTargetBlock('color')
      const led = sketch.option(block, 'mode')
      // Only a colour picked in the block is known now. Anything else, also an empty input,
      // becomes a number that `lightColour` splits while the robot runs.
      if (colour?.type !== 'field_colour')
        return `${sketch.call('lightColour', led, sketch.number(block, 'color'))};\n`
      // "#ff8000" gives 255, 128 and 0; a part that can't be read counts as 0.
      return `${sketch.call('light', led, ...parts(colour.getFieldValue('uicolor')).map(String))};\n`
    },

    rovik_buzzer_tone_set: line('play', option('note'), option('beats')),
    rovik_buzzer_tone_set_custom: line('play', number('note'), number('beats')),
    rovik_motor1_speed_set: line('motor1', number('speed')),
    rovik_motor2_speed_set: line('motor2', number('speed')),

    rovik_bluetooth_name_set(block, sketch) {
      sketch.need('bluetooth')
      // `print` ends without a line break, so the name follows the command on the same line.
      return `Serial.print("AT+NAME");\nSerial.println(${sketch.text(block, 'value')});\n`
    },
    rovik_bluetooth_send_str: send(text('value')),
    rovik_bluetooth_send_data: send(call('toText', number('value'))),
    rovik_bluetooth_send_version: send(() => '"1.0"'),
    rovik_bluetooth_set_color: line('receiveLight'),
    rovik_bluetooth_send_rebackCmd: send(option('mode')),
    rovik_bluetooth_send_distance: send((_, sketch) => sketch.call('toText', sketch.call('distance'))),
    rovik_bluetooth_get_cmd(_, sketch) {
      // `receiveCommand` is defined within the support `command` and has no entry of its own, so
      // that one is asked for by name.
      sketch.need('command')
      return 'receiveCommand();\n'
    },

    rovik_matrixLed_show_num: line(
      'showText',
      (block, sketch) => String((Number(sketch.option(block, 'pos')) - 1 || 0) * digitWidth),
      () => '1',
      call('toText', number('value')),
    ),
    rovik_matrixLed_show_str: line('showText', number('posx'), number('posy'), text('str')),
    // `dot` only changes the stored picture; without `showFace` the lights would stay as they
    // were.
    rovik_matrixLed_pos_onoff: (block, sketch) =>
      `${line('dot', number('posx'), number('posy'), option('str'))(block, sketch)}showFace();\n`,
    rovik_matrixLed_show_time: line('showTime', number('hour'), number('minute')),
    rovik_matrix_draw(block, sketch) {
      const pattern = block.getInputTargetBlock('matrixled')
      const lights = pattern?.type === 'matrix' ? pattern.getFieldValue('MATRIX') : ''
      // Only the digits 0 and 1 get into the C++ string. `showPattern` reads up to 25 of them,
      // five to a row: the one at index 7 lands at x + 2, y + 1.
      return line(
        'showPattern',
        number('posx'),
        number('posy'),
        () => `"${lights.replace(/[^01]/g, '')}"`,
      )(block, sketch)
    },

    rovik_choose_Ext_mode: line('extensionMode', option('workmode')),
    rovik_Ex_digital_output(block, sketch) {
      const pin = sketch.option(block, 'pin')
      // As the student reads it: "高电平" is stored as 0.
      const level = sketch.option(block, 'mode') === '0' ? 'HIGH' : 'LOW'
      // The mode is set each time, as `readPin` may have made the same pin an input.
      return `pinMode(${pin}, OUTPUT);\ndigitalWrite(${pin}, ${level});\n`
    },
  },
  reporters: {
    rovik_bluetooth_choose_cmd(block, sketch) {
      sketch.need('command')
      return [`command == ${sketch.option(block, 'mode')}`, Order.comparison]
    },
    // `colour` answers 1 for red, 2 for green, 3 for blue and 5 when too little light comes back.
    rovik_check_color: (block, sketch) => [
      `${sketch.call('colour')} == ${sketch.option(block, 'color')}`,
      Order.comparison,
    ],
    rovik_Ex1_get_accel: value(call('motion', option('value'))),
    rovik_Ex1_get_gyro: value(call('motion', option('value'))),
    rovik_Ex_digital_Read: value(call('readPin', option('pin'))),
    rovik_Ex_analog_read: value((block, sketch) => `analogRead(${sketch.option(block, 'pin')})`),
    rovik_get_temperature: value(call('temperature', option('pin'))),
    rovik_ir_pressed: (block, sketch) => {
      sketch.need('remote')
      // True until 150 ms after the last signal of this key, so also during a long press.
      return [`remotePressed(${sketch.option(block, 'ir_key')}, false)`, Order.atom]
    },
    rovik_ir_longpressed: (block, sketch) => {
      sketch.need('remote')
      // True only once the signals of this key span more than 500 ms.
      return [`remotePressed(${sketch.option(block, 'ir_key')}, true)`, Order.atom]
    },
    // The first sensor counts 2 and the second 1: high and low give 2, both high give 3.
    rovik_linefollow_read: (block, sketch) => [
      `${sketch.call('lineState')} == ${sketch.option(block, 'linefollow')}`,
      Order.comparison,
    ],
    rovik_obstacleSensor1_read: value(call('seesObstacle1')),
    rovik_obstacleSensor2_read: value(call('seesObstacle2')),
    rovik_ultrasonic_read: value(call('distance')),
  },
}
