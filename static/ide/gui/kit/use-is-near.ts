import { type RefObject, useEffect, useState } from 'react'

/** Turns true for good once the element comes within 100 pixels of what the list shows. */
export function useIsNear(
  element: RefObject<HTMLElement | null>,
  list: RefObject<HTMLElement | null>,
): boolean {
  const [isNear, setNear] = useState(false)
  useEffect(() => {
    const observer = new IntersectionObserver(
      entries => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return
        setNear(true)
        observer.disconnect()
      },
      { root: list.current, rootMargin: '100px' },
    )
    observer.observe(element.current!)
    return () => observer.disconnect()
  }, [])
  return isNear
}
