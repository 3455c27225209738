/*
 * Draws one rectangle for each of two users, in both orders, and checks that an undo removes the
 * named owner's item whichever of the two positions it gives.
 */
import { expect, test } from 'vitest'
import { changeDrawing, emptyDrawing, OperationEnum, StatusEnum } from './drawing-board'

const status = StatusEnum.COMPLETE
const drawn = (userId: string) => ({ status, type: OperationEnum.RECT, userId })

test.each([
  ['the assistant takes back the own item', 'u-assistant', ['u-teacher']],
  ['the teacher takes back the assistant’s', 'u-assistant', ['u-teacher']],
  ['the teacher takes back the own item', 'u-teacher', ['u-assistant']],
])('of two who have drawn at the same moment, %s', (_, owner, left) => {
  for (const order of [
    ['u-teacher', 'u-assistant'],
    ['u-assistant', 'u-teacher'],
  ])
    for (const index of [0, 1]) {
      const before = order.map(drawn).reduce((drawing, item) => changeDrawing(drawing, item), emptyDrawing)
      // With the teacher's item first, index 0 and owner "u-assistant" disagree, so the owner's
      // last item, at 1, goes instead.
      const after = changeDrawing(before, { status, type: OperationEnum.UNDO, index, owner })
      expect(after.list['']?.map(({ userId }) => userId)).toEqual(left)
    }
})
