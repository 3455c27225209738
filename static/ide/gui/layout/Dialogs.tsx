import { useEffect, useMemo } from 'react'
import notice from '#common/ui/notice.module.css'
import { AlertDialog } from '../kit/AlertDialog'
import { ConfirmDialog } from '../kit/ConfirmDialog'
import { fiveClicks } from '../kit/five-clicks'
import { Icon } from '../kit/Icon'
import { dismissDialogs } from '../kit/IdeModal'
import { LoadingOverlay } from '../kit/LoadingOverlay'
import toast from '../kit/toast.module.css'
import { hostPage } from '../page'
import { useLayers, useSession } from '../session/use-session'
import styles from './Dialogs.module.css'

/** The loading layer, the notes, the message and the question that the session shows. */
export function Dialogs({ loadingProject = false }: { loadingProject?: boolean }) {
  const { vm, layers, product } = useSession()
  const { loading, loadingMsg, starting, adding, alert, confirm } = useLayers()
  const showSecret = useMemo(() => fiveClicks(() => hostPage.toggleDevTools?.()), [])
  // They would lie over the next project, perhaps where nobody can close them.
  useEffect(() => vm.on('PROJECT_WILL_GO', dismissDialogs), [])
  return (
    <>
      {(loading || loadingProject) && (
        <LoadingOverlay message={loadingProject ? undefined : loadingMsg} opaque={starting} />
      )}
      {adding > 0 && (
        <p role="status" className={`${notice.notice} ${notice.blue} ${toast.toast} ${styles.adding}`}>
          <Icon name="image" />
          正在添加素材...
        </p>
      )}
      {alert && (
        <AlertDialog
          title={alert.title}
          message={alert.message}
          onConfirm={layers.hideAlert}
          onRequestClose={product.escapeAnswersAlert ? undefined : () => {}}
          showSecret={showSecret}
        />
      )}
      {confirm && (
        // Hosts rely on it: the cancel button runs the callback for closing, the cross the one for cancelling.
        <ConfirmDialog
          title={confirm.title}
          message={confirm.message}
          onConfirm={() => layers.answerConfirm('onConfirm')}
          onCancel={() => layers.answerConfirm('onClose')}
          onClose={() => layers.answerConfirm('onCancel')}
        />
      )}
    </>
  )
}
