import { type Ref, ref } from 'vue'
import { failureText } from '#common/failure-text'
import { $vmessage } from '../services/toast'

/** Lets a form send one request at a time, and tells the student in a notice when it fails. */
export function useSending(send: () => Promise<void>): { sending: Ref<boolean>; start(): Promise<void> } {
  const sending = ref(false)
  return {
    sending,
    async start() {
      if (sending.value) return
      sending.value = true
      try {
        await send()
      } catch (failure) {
        $vmessage.error(failureText(failure))
      }
      sending.value = false
    },
  }
}
