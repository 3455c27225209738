/*
 * Compares the robot editor's blocks and palette with two tables written out as text. The running
 * page describes its own blocks in the notation of the first table and its palette in that of the
 * second, so a difference shows up as a changed, missing or extra line. Scripts run inside the
 * page for this, as the block definitions and the flyout exist only there. At the end one picture
 * block is checked by the colours it is drawn in, and a button by the message it gives.
 */
import { pressButton, run } from '#test/harness/blocks'
import { sees } from '#test/harness/sign-in'
import { expect, test } from '#test/harness/test'

/** The C-major scale from C3 to B5, in hertz. */
const notes = ['C', 'D', 'E'].flatMap((octave, index) =>
  [0, 2, 4, 5, 7, 9, 11].map((halftone, step) => {
    // Counts halftones from the A of 440 hertz, where each twelve double the frequency. C1 has
    // index 0 and halftone 0: 440 * 2 ** (-1.75) is 130.8, so "C1=131". D6 has index 1 and
    // halftone 9: the exponent is 0 and it gives exactly 440. The letter names the octave, the
    // digit the step in the scale.
    const hertz = 440 * 2 ** (index - 2 + (halftone + 3) / 12)
    return `${octave}${step + 1}=${Math.round(hertz)}`
  }),
)
/**
 * The line breaks must become blanks, because the table that takes this text in is split at line
 * breaks, one line for one block.
 */
const keys =
  `CH-=162 CH=98 CH+=226 PREV=34 NEXT=2 PLAY/PAUSE=194 +=168 -=224 EQ=144 100+=152 200+=176 A=12 B=140
C=76 D=204 E=172 F=92 UP=44 DOWN=156 LEFT=108 RIGHT=28 SET=236 R0=104 R1=48 R2=24 R3=122 R4=16 R5=56 R6=90 R7=66
R8=74 R9=82`.replaceAll('\n', ' ')

/** Each block with its shape and its arguments: "{}" holds a script, "[…]" offers what it stores behind "=". */
const blocks = `
rovik_start hat SUBSTACK{} SUBSTACK2{}
rovik_led_color_set stack mode[全部=0 1 2] valueRed[0..255 100] valueGreen[0..255 100] valueBlue[0..255 100]
rovik_led_color_1_set stack mode[全部=0 1 2] valueRed valueGreen valueBlue
rovik_led_color_select stack mode[全部=0 1 2] color
rovik_buzzer_tone_set stack note[${notes.join(' ')}] beats[二分之一拍=500 四分之一拍=250 八分之一拍=125 一拍=1000 两拍=2000 长音=5000 停止=0]
rovik_buzzer_tone_set_custom stack note beats
rovik_motor1_speed_set stack speed
rovik_motor2_speed_set stack speed
rovik_bluetooth_name_set stack value
rovik_bluetooth_send_str stack value
rovik_bluetooth_send_data stack value
rovik_bluetooth_send_version stack
rovik_bluetooth_set_color stack
rovik_bluetooth_send_rebackCmd stack mode[前进=1 后退=2 左转=3 右转=4 停止=8]
rovik_bluetooth_send_distance stack
rovik_bluetooth_get_cmd stack
rovik_bluetooth_choose_cmd Boolean mode[前进=1 后退=2 左转=3 右转=4 慢速左转=5 慢速右转=6 慢速前进=7 停止=8 开灯=9 关灯=10 鸣笛=11 长鸣笛=12 读取版本=13 设置彩灯=14]
rovik_matrixLed_show_num stack pos[1 2 3 4] value
rovik_matrixLed_show_str stack posx posy str
rovik_matrixLed_pos_onoff stack posx posy str[开灯=1 关灯=0]
rovik_matrixLed_show_time stack hour minute
rovik_matrix_draw stack posx posy matrixled:Number
rovik_choose_Ext_mode stack workmode[颜色传感器模式=1 加速度传感器模式=2]
rovik_check_color Boolean color[红色=1 绿色=2 蓝色=3 黑色=5]
rovik_Ex1_get_accel Number value[X=1 Y=2 Z=3]
rovik_Ex1_get_gyro Number value[X=4 Y=5 Z=6]
rovik_Ex_digital_output stack pin[A4 A5 D1=1] mode[高电平=0 低电平=1]
rovik_Ex_digital_Read Boolean pin[A4 A5 D1=1]
rovik_Ex_analog_read Number pin[A4 A5 A7]
rovik_get_temperature Number pin[A5 D1=1]
rovik_ir_pressed Boolean ir_key[${keys}]
rovik_ir_longpressed Boolean ir_key[${keys}]
rovik_linefollow_read Boolean linefollow[S1 线外 S2 线外=0 S1 线外 S2 线内=1 S1 线内 S2 线外=2 S1 线内 S2 线内=3]
rovik_obstacleSensor1_read Boolean
rovik_obstacleSensor2_read Boolean
rovik_ultrasonic_read Number
operator_compare Boolean OPERAND1 OPERATOR[> >= ==== < <=] OPERAND2`

/** The categories, and their blocks with what stands in their places at first. */
const palette = `
控制
control_wait 1
control_repeat 10
control_forever
control_if
control_if_else
control_wait_until
control_repeat_until
运算
operator_arith "" ""
operator_random 1 10
operator_compare "" ""
operator_and
operator_or
operator_not
operator_join 苹果 香蕉
operator_letter_of 苹果 1
operator_length 苹果
operator_mod "" ""
operator_round ""
operator_mathop ""
operator_power "" ""
Rovik
rovik_start
rovik_led_color_1_set 0 0 0
rovik_led_color_select #fdd000
rovik_buzzer_tone_set
rovik_buzzer_tone_set_custom 0 0
rovik_motor1_speed_set 0
rovik_motor2_speed_set 0
rovik_bluetooth_name_set Rovik
rovik_bluetooth_send_str Hello
rovik_bluetooth_send_data 0
rovik_bluetooth_send_version
rovik_bluetooth_set_color
rovik_bluetooth_send_rebackCmd
rovik_bluetooth_send_distance
rovik_bluetooth_get_cmd
rovik_bluetooth_choose_cmd
rovik_matrixLed_show_num 0
rovik_matrixLed_show_str 0 0 Hi
rovik_matrixLed_pos_onoff 0 0
rovik_matrixLed_show_time 12 0
rovik_matrix_draw 0 0 0101010101100010101000100
rovik_choose_Ext_mode
rovik_check_color
rovik_Ex1_get_accel
rovik_Ex1_get_gyro
rovik_Ex_digital_output
rovik_Ex_digital_Read
rovik_Ex_analog_read
rovik_get_temperature
rovik_ir_pressed
rovik_ir_longpressed
rovik_linefollow_read
rovik_obstacleSensor1_read
rovik_obstacleSensor2_read
rovik_ultrasonic_read
数据
建立一个变量
建立一个列表
建立一个云变量
data_online_count
建立一个云列表`

test("the robot's blocks and its palette", async ({ open }) => {
  const page = await open('static/ide_rovik/index.html')
  // The scripts below use the workspace and its flyout, so they must wait until the toolbox
  // stands.
  await page.waitForSelector('.blocklyToolboxCategory')
  // Builds a block of each type, writes it down and disposes of it again. A field with limits
  // gives its range and value, as in "valueRed[0..255 100]"; a choice gives its text, with "=" and
  // the value only where they differ, so "A4" but "D1=1". Fields without a name are mere labels
  // and are skipped. Connection type 3 holds a script and becomes "{}"; other inputs add the type
  // they accept, as in "matrixled:Number". With a next but no previous connection a block is a
  // hat, with neither its output type is named.
  const known = await run<string[]>(
    page,
    `const offered = field => field.getOptions(false).map(([text, value]) => text === value ? text : text + '=' + value)
    const describeField = field => field.name + '[' +
      (field.getMin ? field.getMin() + '..' + field.getMax() + ' ' + field.getValue() : offered(field).join(' ')) + ']'
    const describeInput = ({ name, connection }) =>
      name + (connection.type === 3 ? '{}' : (connection.getCheck() ?? []).map(type => ':' + type))
    return Object.keys(Blockly.Blocks).filter(type => /^(rovik_|operator_compare)/.test(type)).map(type => {
      const block = workspace.newBlock(type)
      const { outputConnection, previousConnection, nextConnection, inputList } = block
      const args = inputList.flatMap(({ fieldRow, ...input }) =>
        [...fieldRow.filter(({ name }) => name).map(describeField), ...(input.connection ? [describeInput(input)] : [])])
      const stack = nextConnection && (previousConnection ? 'stack' : 'hat')
      block.dispose()
      return [type, stack ?? outputConnection.getCheck(), ...args].join(' ')
    })`,
  )
  // Sorted on both sides, since the order in which blocks are registered does not matter.
  expect(known.toSorted()).toEqual(blocks.trim().split('\n').toSorted())

  // A block is written as its type and the first field of each block plugged into it, with "" for
  // an empty one: control_repeat with a 10 inside gives "control_repeat 10". Headings and buttons
  // give their caption, with message references replaced by their text. Items that have neither
  // drop out in the filter.
  const offered = await run<string[]>(
    page,
    `const first = shadow => shadow.getFieldValue(shadow.inputList[0].fieldRow[0].name) || '""'
    return workspace.getFlyout().getContents().map(item => item.getElement())
      .map(block => block.type ? [block.type, ...block.getChildren(true).map(first)].join(' ')
        : Blockly.utils.parsing.replaceMessageReferences(block.getButtonText?.()))
      .filter(Boolean)`,
  )
  // Not sorted, unlike the block list: here the order is what the user sees.
  expect(offered).toEqual(palette.trim().split('\n'))
  // The picture for the face is seen in its block.
  const lights = await run<string[]>(
    page,
    `const [picture] = flyout.getBlocksByType('matrix')
    return [...picture.getSvgRoot().querySelectorAll('rect')].map(light => getComputedStyle(light).fill)`,
  )
  // Computed styles give colours in this notation, so the text must match it down to the blanks.
  const lit = 'rgb(77, 90, 138)'
  // The 25 lights are read as 1 for lit and 0 for dark. In rows of five that is 01010, 10101,
  // 10001, 01010, 00100, the same text that the palette table has for rovik_matrix_draw.
  expect(lights.map(colour => Number(colour === lit)).join('')).toBe('0101010101100010101000100')

  // Nobody has signed in during this test, so the button must answer with the request to do so.
  await pressButton(page, 'variables', '建立一个云变量')
  await sees(page, '未登陆！ 创建云变量请先登陆')
})
