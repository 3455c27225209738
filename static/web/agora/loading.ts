import type { AgoraClass } from './agora-class'

/** The cover over the page goes by itself after about a second. Hands back what ends it. */
export function simulateLoading(agora: AgoraClass): () => void {
  const timer = setInterval(() => {
    if (agora.loadingProgress >= 100) {
      clearInterval(timer)
      agora.loadingMask = false
    } else agora.loadingProgress = Math.min(100, agora.loadingProgress + Math.ceil(Math.random() * 10))
  }, 50)
  return () => clearInterval(timer)
}
