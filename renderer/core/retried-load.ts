import { ref } from 'vue'

/** Runs a page's load, and tells whether it is under way or has failed, for the layer that offers to try again. */
export function useRetriedLoad(work: () => Promise<void>) {
  const loading = ref(false)
  const failed = ref(false)
  async function load() {
    loading.value = true
    failed.value = false
    await work().catch(() => {
      failed.value = true
    })
    loading.value = false
  }
  return { loading, failed, load }
}
