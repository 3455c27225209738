/*
 * Hands in a homework in steps: a click asks for confirmation, the confirmed question runs the
 * hand-in, and a success ends with a notice. The star count arrives through a callback and opens
 * its own dialog, apart from the question.
 */
import { type ReactNode, useState } from 'react'
import { FormattedMessage } from 'react-intl'
import { useSession } from '../session/use-session'
import { useGui } from '../store/store'
import { BarButton } from './BarButton'
import { handInHomework } from './hand-in'
import { StarRewardDialog } from './StarRewardDialog'
import type { ShowResult } from './save-work'
import type { Ask } from './use-question'

/** While the page is open for a homework, the button that hands it in; and the stars that follow. */
export function useHandIn(ask: Ask, showResult: ShowResult): { handInButton: ReactNode; stars: ReactNode } {
  const session = useSession()
  const isHomework = useGui(gui => gui.mode.isHomeworkMode)
  const [starCount, showStars] = useState<number>()
  const commit = async () => {
    // A falsy result ends here, without the notice of success.
    if (!(await handInHomework(session, showResult, showStars))) return
    // This can reuse the same `ask`, since the first question closes before its `onConfirm` runs.
    ask({
      title: '作业提交成功',
      message: '作业已提交，若继续编辑此项目，保存后将在我的作品中生成一个新的作品文件，请知悉哦～',
      confirmText: '我知道了',
      hideCancel: true,
    })
  }
  const askToCommit = () => {
    // Comes before the question, so cancelling does not undo it.
    session.stopAll()
    const message = '确认提交作业吗？提交后老师将收到你提交的作业。'
    ask({ title: '提交作业', message, confirmText: '提交', onConfirm: commit })
  }
  const handInButton = isHomework && (
    <BarButton icon="check" onClick={askToCommit}>
      <FormattedMessage id="gui.menuBar.commitWork" defaultMessage="提交作业" />
    </BarButton>
  )
  // Compared with undefined, so that a count of 0 still opens the dialog.
  const stars = starCount !== undefined && (
    <StarRewardDialog starCount={starCount} onConfirm={() => showStars(undefined)} />
  )
  return { handInButton, stars }
}
