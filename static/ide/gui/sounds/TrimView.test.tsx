// @vitest-environment jsdom
import { act, useState } from 'react'
import { expect, test } from 'vitest'
import { smallProject } from '#ide/vm/test-kit/stage-and-sprite'
import { mount } from '../test-kit/mount'
import { type Trim, TrimView } from './TrimView'

function Editor() {
  const [trim, setTrim] = useState<Trim | null>({ start: 0.2, end: 0.9 })
  return (
    <>
      <TrimView
        width={100}
        height={50}
        levels={[]}
        duration={10}
        playhead={null}
        trim={trim}
        onTrim={setTrim}
      />
      <button type="button" onClick={() => setTrim(null)} />
    </>
  )
}

test('a handle that is still held when an effect has changed the sound trims nothing more', async () => {
  const { box, fire } = await mount(<Editor />, smallProject().vm)
  // Pulls the start handle 20 pixels to the left, which ends at 0; the end stays at 0.9 of 10
  // seconds, so 9 seconds.
  await fire([box.querySelector('[style="width: 20%;"]')!, 'pointerdown', 20], [window, 'pointermove', 0])
  expect(box.textContent).toContain('开始剪辑: 00:00.00结束剪辑: 00:09.00')
  // Without a trim the handles unmount, and their cleanup has to stop following the pointer.
  await act(async () => box.querySelector('button')!.click())
  // If the pointer were still followed, this move would call onTrim and bring the trim times back.
  await fire([window, 'pointermove', 30])
  expect(box.textContent).not.toContain('剪辑')
})
