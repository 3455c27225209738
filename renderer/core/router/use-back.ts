import { useRouter } from 'vue-router'

/**
 * Leads from a page to the one before. Once: a child presses twice, and the second step back would end at the login
 * page.
 */
export function useBack(): () => void {
  const router = useRouter()
  let left = false
  return () => {
    if (left) return
    left = true
    router.back()
  }
}
