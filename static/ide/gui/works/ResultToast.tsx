import { useEffect, useRef, useState } from 'react'
import notice from '#common/ui/notice.module.css'
import { Icon } from '../kit/Icon'
import toast from '../kit/toast.module.css'
import styles from './ResultToast.module.css'
import type { ShowResult } from './save-work'

interface ResultToastProps {
  optMessage?: string
  optResult?: boolean
}

export function ResultToast({ optMessage = '操作成功', optResult = true }: ResultToastProps) {
  return (
    <div
      role="status"
      className={`${notice.notice} ${optResult ? notice.success : notice.error} ${toast.toast} ${styles.result}`}
    >
      <Icon name={optResult ? 'check' : 'close'} />
      {optMessage}
    </div>
  )
}

const time = 2000

/**
 * The toast of a menu bar, and what shows a text on it for two seconds. A failure stays until somebody is there to read
 * it: the first press after that time takes it away.
 */
export function useResultToast() {
  const [result, setResult] = useState<ResultToastProps>()
  const stopHiding = useRef(() => {})
  const showResult: ShowResult = (optMessage, optResult) => {
    stopHiding.current()
    const hide = () => setResult(undefined)
    const hiding = setTimeout(() => {
      if (optResult) hide()
      else addEventListener('pointerdown', hide, { capture: true, once: true })
    }, time)
    stopHiding.current = () => {
      clearTimeout(hiding)
      removeEventListener('pointerdown', hide, true)
    }
    setResult({ optMessage, optResult })
  }
  useEffect(() => () => stopHiding.current(), [])
  return { toast: result && <ResultToast {...result} />, showResult }
}
