import { ref } from 'vue'

/** Runs a page's load and remembers whether it failed, for the layer that offers to try again. */
export function useRetriedLoad(work: () => Promise<void>) {
  const failed = ref(false)
  async function load() {
    failed.value = false
    await work().catch(() => {
      failed.value = true
    })
  }
  return { failed, load }
}
