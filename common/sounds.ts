const sharedId = 'playAudio'
let endShared = () => {}

/**
 * Plays a sound on the page's one shared player, in place of what plays there. Settles at the sound's end or when
 * another one takes its place, or fails when it can't be loaded or the browser refuses to play.
 */
export function playAudio(address: string, volume = 1): Promise<void> {
  endShared()
  let player = document.getElementById(sharedId) as HTMLAudioElement | null
  if (!player) {
    player = document.createElement('audio')
    player.id = sharedId
    player.preload = 'auto'
    document.body.append(player)
  }
  player.volume = volume
  const replaced = new Promise<void>(done => (endShared = done))
  return Promise.race([replaced, playToEnd(player, address)])
}

export function cancelAudio(): void {
  endShared()
  const player = document.getElementById(sharedId) as HTMLAudioElement | null
  player?.pause()
  player?.removeAttribute('src')
}

/** Plays beside other sounds. A looping sound settles as soon as it plays; end it by `cancelSingleAudio`. */
export async function playSingleAudio(address: string, loop = false): Promise<HTMLAudioElement> {
  const player = new Audio()
  player.loop = loop
  if (loop) {
    player.src = address
    await player.play()
  } else await playToEnd(player, address)
  return player
}

export function cancelSingleAudio(player: HTMLAudioElement): void {
  player.pause()
  player.remove()
}

/** Length in seconds; 0 when the sound can't be loaded. */
export function soundLength(address: string): Promise<number> {
  return new Promise(resolve => {
    const player = new Audio()
    player.preload = 'metadata'
    player.onloadedmetadata = () => resolve(player.duration)
    player.onerror = () => resolve(0)
    player.src = address
  })
}

function playToEnd(player: HTMLAudioElement, address: string): Promise<void> {
  return new Promise((resolve, reject) => {
    player.onended = () => resolve()
    player.onerror = () => reject(new Error('声音加载失败'))
    player.src = address
    player.play().catch(reject)
  })
}
