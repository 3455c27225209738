import { type ReactNode, useEffect, useReducer } from 'react'
import { idePage } from '../page'
import { LoadingOverlay } from './LoadingOverlay'

type Load<Code> = () => Promise<Code>

interface FirstUseProps<Code> {
  /** Always the same function. */
  load: Load<Code>
  /** There is nothing to show; the next opening asks for the code again. */
  onFail(): void
  children(code: Code): ReactNode
}

const loaded = new WeakMap<Load<unknown>, unknown>()

/** Shows what needs code that is fetched when it is first used. */
export function FirstUse<Code>({ load, onFail, children }: FirstUseProps<Code>) {
  const [, redraw] = useReducer((count: number) => count + 1, 0)

  useEffect(() => {
    if (loaded.has(load)) return
    let isShown = true
    load().then(
      code => {
        loaded.set(load, code)
        if (isShown) redraw()
      },
      error => {
        console.warn(error)
        if (!isShown) return
        idePage.customAlert?.('加载失败，请检查网络')
        onFail()
      },
    )
    return () => {
      isShown = false
    }
  }, [])

  return loaded.has(load) ? children(loaded.get(load) as Code) : <LoadingOverlay message="Loading..." />
}
