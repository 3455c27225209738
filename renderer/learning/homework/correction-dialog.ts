import { shallowReactive } from 'vue'
import type { CorrectionReport } from '#common/school/after-class'
import { $Ajax } from '../../core/api/ajax'
import { coverWhile } from '../../core/feedback/loading-cover'
import { closeWithPage } from '../../core/feedback/page-dialogs'
import { $message } from '../../core/feedback/toast'

export const correctionView = shallowReactive({
  visible: false,
  correction: undefined as CorrectionReport | undefined,
})

/** Number of the last request; what an older one still has to say doesn't count. */
let requests = 0

/** How the teacher has marked a homework. */
export const $homeworkCorrectionResult = {
  async show(id: number): Promise<void> {
    const own = ++requests
    try {
      const reply = await coverWhile('正在加载', $Ajax.GetUserHomeworkReports({ id, params: {} }))
      if (!reply || own !== requests) return
      Object.assign(correctionView, { visible: true, correction: reply.user_homework_correction })
    } catch {
      if (own === requests) $message.error('加载数据异常，请重试')
    }
  },
}

closeWithPage(() => {
  requests++
  Object.assign(correctionView, { visible: false, correction: undefined })
})
