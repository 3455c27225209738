import type { ArgumentsOf, BlockPackage, Operations } from '../block-package'
import type { BlockUtility } from '../engine/block-utility'
import { compiled, PAUSED } from '../engine/code'
import { STATUS_YIELD, STATUS_YIELD_POLL } from '../engine/status'
import { endTurn, goesOn, pause } from '../engine/thread'
import { toBoolean, toNumber, toText } from '../engine/values'

const control_repeat = compiled((code, block) => {
  const times = code.input(block, 'TIMES')
  const counter = code.counter()
  code.step(frame => {
    frame.counters[counter] = Math.round(toNumber(times(frame)))
  })
  const top = code.here
  let end = 0
  code.step(frame => {
    if (frame.counters[counter]!-- < 1) return end
  })
  code.branch(block)
  code.step(frame => {
    if (!goesOn(frame)) return pause(frame, top, STATUS_YIELD)
    return frame.counters[counter]!-- < 1 ? end : top + 1
  })
  end = code.here
})

const control_forever = compiled((code, block) => {
  const top = code.here
  code.branch(block)
  code.step(frame => endTurn(frame, top))
})

const control_repeat_until = compiled((code, block) => {
  const top = code.here
  const condition = code.input(block, 'CONDITION', false)
  let end = 0
  code.step(frame => {
    if (toBoolean(condition(frame))) return end
  })
  code.branch(block)
  code.step(frame => endTurn(frame, top))
  end = code.here
})

const control_wait_until = compiled((code, block) => {
  const first = code.here + 1
  code.step(frame => pause(frame, first, STATUS_YIELD))
  const condition = code.input(block, 'CONDITION', false)
  code.step(frame => {
    if (!toBoolean(condition(frame))) return pause(frame, first, STATUS_YIELD_POLL)
  })
})

const control_if = compiled((code, block) => {
  const condition = code.input(block, 'CONDITION', false)
  let end = 0
  code.step(frame => {
    if (!toBoolean(condition(frame))) return end
  })
  code.branch(block)
  end = code.here
})

const control_if_else = compiled((code, block) => {
  const condition = code.input(block, 'CONDITION', false)
  let otherwise = 0
  let end = 0
  code.step(frame => {
    if (!toBoolean(condition(frame))) return otherwise
  })
  code.branch(block)
  code.step(() => end)
  otherwise = code.here
  code.branch(block, 2)
  end = code.here
})

const control_stop = compiled((code, { fields }) => {
  code.step(frame => {
    const { thread } = frame
    const { target } = thread
    const option = fields.STOP_OPTION?.value
    if (option === 'all') {
      target.runtime.stopAll()
      return PAUSED
    }
    if (option === 'this script') return thread.leave(frame)
    if (option === 'other scripts in sprite' || option === 'other scripts in stage') {
      target.runtime.stopForTarget(target, thread)
    }
  })
})

function wait({ DURATION }: ArgumentsOf<'control_wait'>, util: BlockUtility): void {
  const { memory } = util
  if (memory.end !== undefined && performance.now() >= memory.end) return
  memory.end ??= performance.now() + 1000 * Math.max(0, toNumber(DURATION))
  util.again()
}

function createClone(
  { CLONE_OPTION }: ArgumentsOf<'control_create_clone_of'>,
  { target, runtime }: BlockUtility,
): void {
  const name = toText(CLONE_OPTION)
  const original = name === '_myself_' ? target : runtime.getSpriteTargetByName(name)
  const clone = original?.makeClone()
  if (clone) runtime.targets.push(clone)
}

function deleteThisClone(_: unknown, { target, runtime }: BlockUtility): void {
  if (!target.isOriginal) runtime.disposeTarget(target)
}

export class ControlBlocks implements BlockPackage {
  getPrimitives() {
    return {
      control_repeat,
      control_forever,
      control_repeat_until,
      control_wait_until,
      control_if,
      control_if_else,
      control_stop,
      control_wait: wait,
      control_create_clone_of: createClone,
      control_delete_this_clone: deleteThisClone,
    } satisfies Operations
  }

  getHats() {
    return { control_start_as_clone: { restartExistingThreads: false } }
  }
}
