import { ref } from 'vue'
import { deployment } from '#common/deployment'
import { retried } from '#common/retried'
import type { HomeworkInfo } from '#common/school/class-socket'
import { $Ajax } from '../shell/server-api'
import { $vmessage } from '../shell/services/toast'
import { useRootStore } from '../shell/stores/root'
import { customType } from '../shell/vocabulary/custom-type'
import { pythonLesson } from './lesson'
import { useOpenWork } from './open-work'
import { log, upload } from './send-work'
import { ways } from './work-record'

/** Grows with each reward for a homework. */
export const rewards = ref(0)

/** Neither is waited for: the student goes on while the teacher's client hears of it. */
function tellTeacher(
  { address: project_url, title: name }: { address: string; title: string },
  sampleName = name,
  workType?: 'afterHomeWork',
): void {
  pythonLesson.value
    ?.report({
      name,
      type: customType.homework,
      ...(workType && { workType }),
      project_url,
      cover_url: deployment().pythonCover,
      sampleName,
    })
    .catch(() => {})
}

/** Hands in the lesson's task. */
export async function submit(): Promise<void> {
  const tell = pythonLesson.value?.followUpload()
  const sendStatus = (status: HomeworkInfo['status']) => void tell?.(status).catch(() => {})
  sendStatus('uploading')
  // The class may go on to the next one meanwhile.
  const sampleName = pythonLesson.value?.sampleName
  try {
    tellTeacher(await upload('course'), sampleName)
    $vmessage.success(ways.course.done)
    sendStatus('success')
  } catch (failure) {
    sendStatus('fail')
    throw failure
  }
}

const idOf = ({ reply }: Awaited<ReturnType<typeof upload>>) => String(reply.project?.id ?? '')

export async function submitHomeWork(): Promise<void> {
  const work = useOpenWork()
  const id = work.homeworkId
  const isFirst = work.homeWorkSubmit === 0 && !work.projectId
  const sent = await upload('homework', stored => (isFirst ? reward(id, idOf(stored)) : undefined))
  if (id === work.homeworkId) {
    work.homeWorkSubmit++
    work.handedIn = true
    work.setOther(false)
    if (isFirst) work.keepId(idOf(sent))
  }
  $vmessage.success(ways.homework.done)
  const { inClass, pythonMode } = pythonLesson.value ?? {}
  if (inClass && pythonMode === 'afterClass') tellTeacher(sent, sent.title, 'afterHomeWork')
}

const reward = (homework: string, stored: string) =>
  grantStars(homework, stored).catch(() => log('StarGrant', { error: '米优星发放失败' }))

async function grantStars(homework: string, stored: string): Promise<void> {
  const root = useRootStore()
  // The workspace by itself has not asked who is signed in.
  if (!root.user.id) await root.loadProfile()
  const order = {
    add_user_id_list: [Number(root.user.id)],
    role_type: 12,
    relation_id: Number(homework),
    relation_type_id: 2,
    // Asked for again, they count once. A service that names no work can't tell.
    ...(stored && { request_id: `homework-${stored}` }),
  }
  await retried(() => $Ajax.StarGrant(order))
  rewards.value++
}
