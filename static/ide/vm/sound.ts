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

/** Pitch in tenths of a semitone, pan from -100 (left) to 100 (right). Never changed in place: runs keep the old one. */
export interface SoundEffects {
  readonly pitch: number
  readonly pan: number
}

export const noSoundEffects: SoundEffects = { pitch: 0, pan: 0 }

/** Whoever is heard: a target, with its volume from 0 to 100. */
export interface SoundingTarget {
  readonly volume: number
  readonly soundEffects: SoundEffects
}

/** A note of an instrument, or a beat of a drum, as General MIDI numbers them. */
export interface Note {
  /** Of the instrument, from 0. */
  program: number | 'drums'
  /** 60 is the middle C. */
  key: number
  seconds: number
}

/** The sound players of a sprite, and what of them is heard. */
export interface SoundBank {
  addSoundPlayer(player: SoundPlayer): void
  getSoundPlayer(soundId: string): SoundPlayer | undefined
  /**
   * Plays a sound for the target, from its beginning when it already plays. Settles when it has ended, was stopped or
   * began anew.
   * @param script the first block of the script that wants it
   */
  playSound(target: SoundingTarget, soundId: string, script?: string): Promise<void>
  /** Plays a note for the target, beside all others. Settles when it is over. */
  playNote(target: SoundingTarget, note: Note, script?: string): Promise<void>
  stop(target: SoundingTarget, soundId: string): void
  /** Ends every sound, or only those of one target, or of one of its scripts. */
  stopAllSounds(target?: SoundingTarget, script?: string): void
  dispose(): void
}

export interface AudioEngine {
  decodeSoundPlayer(sound: SoundRecord & { data: Uint8Array }): Promise<SoundPlayer>
  createBank(): SoundBank
  /** Brings the target's present volume and effects to what it makes heard. */
  adjust(target: SoundingTarget): void
  /** Whatever plays goes on, and is not heard. */
  silence(on: boolean): void
  /** From 0 to 100; -1 while none is known. */
  getLoudness(): number
}

export interface SoundHost {
  storage?: AssetStore | null
  audioEngine?: Pick<AudioEngine, 'decodeSoundPlayer'> | null
}

interface SoundOwner {
  soundBank?: Pick<SoundBank, 'addSoundPlayer'> | null
}

/** Fetches and decodes the sound. A failure is logged and gives nothing; the caller keeps the record it passed in. */
export async function loadSound(
  sound: SoundRecord,
  host: SoundHost,
  sprite?: SoundOwner,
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
  sprite?: SoundOwner,
): Promise<SoundRecord> {
  sound.assetId = asset.assetId
  if (!host.audioEngine) {
    console.warn(`No audio engine present; cannot load sound asset: ${sound.md5}`)
    return sound
  }
  const player = await host.audioEngine.decodeSoundPlayer({ ...sound, data: asset.data })
  sound.soundId = player.id
  // The engine may resample, so both come from the decoded sound.
  sound.rate = player.buffer.sampleRate
  sound.sampleCount = player.buffer.length
  sprite?.soundBank?.addSoundPlayer(player)
  return sound
}
