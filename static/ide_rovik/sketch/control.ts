/*
 * Writes the control blocks as C++ statements, with nested blocks and conditions supplied by the
 * sketch generator.
 */
import { type BlockCode, Order } from './generator'

export const controlCode: BlockCode = {
  statements: {
    control_wait(block, sketch) {
      const seconds = sketch.number(block, 'DURATION')
      // 0.5 becomes delay(500). An expression gives NaN, which fails the comparison below, so it
      // goes to wait() as a negative number does.
      const milliseconds = Math.round(Number(seconds) * 1000)
      return milliseconds >= 0 ? `delay(${milliseconds});\n` : `${sketch.call('wait', seconds)};\n`
    },
    control_repeat(block, sketch) {
      const turn = sketch.counter()
      const times = sketch.number(block, 'TIMES')
      // Only plain digits stand as they are; 2.5 or an expression goes through nearest. Counting
      // down evaluates the start just once, even if the loop changes a variable in it.
      const start = /^\d+$/.test(times) ? times : sketch.call('nearest', times)
      return `for (long ${turn} = ${start}; ${turn} > 0; ${turn}--) {\n${sketch.statementToCode(block, 'SUBSTACK')}}\n`
    },
    control_forever: (block, sketch) => `while (true) {\n${sketch.statementToCode(block, 'SUBSTACK')}}\n`,
    control_if: (block, sketch) =>
      `if (${sketch.condition(block, 'CONDITION')}) {\n${sketch.statementToCode(block, 'SUBSTACK')}}\n`,
    control_if_else: (block, sketch) =>
      `if (${sketch.condition(block, 'CONDITION')}) {\n${sketch.statementToCode(block, 'SUBSTACK')}} else {\n${sketch.statementToCode(block, 'SUBSTACK2')}}\n`,
    control_wait_until: (block, sketch) => `while (!${sketch.condition(block, 'CONDITION', Order.sign)});\n`,
    control_repeat_until: (block, sketch) =>
      `while (!${sketch.condition(block, 'CONDITION', Order.sign)}) {\n${sketch.statementToCode(block, 'SUBSTACK')}}\n`,
  },
}
