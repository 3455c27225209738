// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { layerStates } from '../class-window/layers/layer'
import { type AgoraClass, newAgoraClass } from './agora-class'
import { pageLayers } from './page-layers'

type Fields = Partial<AgoraClass>

const question = (type: string): Fields => ({
  course_video_incoming: true,
  doing_exercise: true,
  current_question: { id: 7, type },
})
const task = { ...question('FREESTYLE'), is_manipulation: true }

/** What a student does, and what can be reached meanwhile. */
const situations: Record<string, [fields: Fields, reachable: string]> = {
  'a film plays': [{ course_video_incoming: true }, 'workspace film'],
  'a question is open': [question('DANXUAN'), 'film question'],
  'an opinion is explained': [{ ...question('ZHUGUANDANXUAN'), explanation_url: '/film.mp4' }, 'film'],
  'a practice is open': [question('DONGSHOU'), 'workspace film question'],
  'the reward shows': [{ course_video_incoming: true, star_display: true }, ''],
  'a task is open': [task, 'film question question'],
  'a task is put aside': [{ ...task, question_aside: true }, 'workspace film question question'],
}
const interruptions: Record<string, Fields> = {
  'the shared screen': { isSharing: true },
  slides: { is_ppt_class: true },
  'the round table': { isRound: true },
  'a rest': { rest_cover: true },
  'the device test': { is_testing_devices: true },
  'an invitation': { join_round_table_pop: true },
  'the end of the class': { is_over: true },
}

/** Who waits for those above, and is not held. */
function reachable(fields: Fields): string {
  const agora = { ...newAgoraClass(), loadingMask: false, ...fields }
  const states = layerStates(pageLayers, agora, false)
  return pageLayers
    .flatMap(({ is, shows }, index) => (is && (shows?.(agora) ?? true) && !states[index]!.held ? [is] : []))
    .join(' ')
}

test.each(Object.entries(situations))('while %s, whatever covers the page holds it', (_, [fields, free]) => {
  expect(reachable(fields)).toBe(free)
  for (const [name, interruption] of Object.entries(interruptions))
    expect([name, reachable({ ...fields, ...interruption })]).toEqual([name, ''])
})
