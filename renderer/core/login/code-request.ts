import { computed, ref } from 'vue'
import { failureText } from '#common/failure-text'
import { useCountdown } from '#common/ui/sms-countdown'
import { runCaptcha } from '#platform/captcha/captcha'
import { $Ajax } from '../api/ajax'

interface CodeForm {
  /** What the code is for, as `SmsType` names it. */
  smsType: number
  mobile(): string
  /** Checks the number's box, which shows what is wrong with it. */
  check(): boolean | undefined
  tell(failure: string): void
}

/** Sends SMS codes to the number of a form, each after the captcha: one at a time, and no further one for a minute. */
export function useCodeRequest({ smsType, mobile, check, tell }: CodeForm) {
  const { left, running, start, stop } = useCountdown()
  const asking = ref(false)
  /** A code counts for longer than the next one has to wait. */
  const sent = ref(false)

  async function askCode(): Promise<void> {
    if (!check() || asking.value || running.value) return
    asking.value = true
    try {
      // The number that was checked: it can be edited until the captcha has come.
      const fields = { mobile: mobile(), sms_type: smsType }
      const { ticket, randstr } = await runCaptcha()
      await $Ajax.GetVerifyCode({ ...fields, ticket, rand_str: randstr })
      start()
      sent.value = true
    } catch (failure) {
      stop()
      const text = failureText(failure)
      if (text) tell(text)
    }
    asking.value = false
  }
  return { askCode, left, sent, waiting: computed(() => asking.value || running.value) }
}
