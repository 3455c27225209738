import type { AgoraClass } from './agora-class'

/**
 * The cover over the page goes by itself after about a second, or as soon as the class is known: work that begins
 * before that would have to make room for the project of this class. Hands back what ends it.
 */
export function simulateLoading(agora: AgoraClass): () => void {
  const timer = setInterval(() => {
    if (agora.loadingProgress < 100)
      agora.loadingProgress = Math.min(100, agora.loadingProgress + Math.ceil(Math.random() * 10))
    else if (agora.start_time) {
      clearInterval(timer)
      agora.loadingMask = false
    }
  }, 50)
  return () => clearInterval(timer)
}
