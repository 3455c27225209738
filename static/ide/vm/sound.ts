import type { Asset, AssetStore } from './asset-store'

export interface SoundRecord {
  name: string
  assetId?: string
  /** File name of the sound: the asset's id, a dot and the data format. */
  md5?: string
  dataFormat?: string
  /** Sub-format as stored; may be empty. */
  format?: string
  rate?: number
  sampleCount?: number
  /** The sound's player in the audio engine. */
  soundId?: string
}

export interface SoundPlayer {
  id: string
  buffer: AudioBuffer
}

export interface SoundBank {
  addSoundPlayer(player: SoundPlayer): void
  getSoundPlayer(soundId: string): SoundPlayer | undefined
}

export interface SoundHost {
  storage?: AssetStore | null
  audioEngine?: {
    decodeSoundPlayer(sound: SoundRecord & { data: Uint8Array }): Promise<SoundPlayer>
  } | null
}

/** Fetches and decodes the sound. A failure is logged and gives nothing; the caller keeps the record it passed in. */
export async function loadSound(
  sound: SoundRecord,
  host: SoundHost,
  sprite?: { soundBank?: SoundBank | null },
): Promise<SoundRecord | undefined> {
  if (!host.storage) {
    console.warn(`No storage module present; cannot load sound asset: ${sound.md5}`)
    return sound
  }
  const fileName = sound.md5 ?? ''
  const dot = fileName.indexOf('.')
  const id = dot < 0 ? fileName : fileName.slice(0, dot)
  const extension = dot < 0 ? '' : fileName.slice(dot + 1).toLowerCase()
  try {
    const asset = await host.storage.load('Sound', id, extension)
    sound.dataFormat = extension
    return await loadSoundFromAsset(sound, asset, host, sprite)
  } catch (error) {
    console.warn('loadSound exception: ', error)
    return undefined
  }
}

export async function loadSoundFromAsset(
  sound: SoundRecord,
  asset: Asset,
  host: SoundHost,
  sprite?: { soundBank?: SoundBank | null },
): Promise<SoundRecord> {
  sound.assetId = asset.assetId
  if (!host.audioEngine) {
    console.warn(`No audio engine present; cannot load sound asset: ${sound.md5}`)
    return sound
  }
  const player = await host.audioEngine.decodeSoundPlayer({ ...sound, data: asset.data.slice() })
  sound.soundId = player.id
  // The engine may resample, so both come from the decoded sound.
  sound.rate = player.buffer.sampleRate
  sound.sampleCount = player.buffer.length
  sprite?.soundBank?.addSoundPlayer(player)
  return sound
}
