import { useEffect, useState } from 'react'
import { AudioBufferPlayer } from '#ide/audio/audio-buffer-player'
import { AudioEffects, type EffectType } from '#ide/audio/audio-effects'
import { computeChunkedRMS, trimmed } from '#ide/audio/wave-levels'
import type { SoundRecord } from '#ide/vm/sound'
import { FirstUse } from '../kit/FirstUse'
import { log } from '../log'
import { useSession } from '../session/use-session'
import { damagedSound, findSound, replaceSamples } from './add-sound'
import { EditHistory } from './edit-history'
import type { Trim } from './TrimView'
import { useDialogPlayback } from './use-dialog-playback'

interface SoundEditorProps {
  sound: SoundRecord
  /** The sound as it is at the opening. */
  buffer: AudioBuffer
  onClose(): void
}

/**
 * One effect after the other: a child presses the next before the last one has come, and may have closed the editor and
 * opened it again.
 */
const effects = new WeakMap<SoundRecord, Promise<void>>()

const playerOf = (buffer: AudioBuffer) => new AudioBufferPlayer(buffer.getChannelData(0), buffer.sampleRate)

const load = () => import('./SoundEditorView')
/** Parts of the waveform. */
const levelCount = 300

/** Trims and changes a sound. Every step is in the project at once. */
export function SoundEditor({ sound, buffer, onClose }: SoundEditorProps) {
  const { vm, layers } = useSession()
  const { playhead, play, stop } = useDialogPlayback()
  const [trim, setTrim] = useState<Trim | null>(null)
  const [history] = useState(() => new EditHistory<AudioBufferPlayer>(({ buffer }) => 4 * buffer!.length))
  // What an effect ends with must not be judged by what was shown when it began. `from` is what the project had.
  const [edited] = useState(() => ({ now: playerOf(buffer), from: buffer }))
  const [chunkLevels, setChunkLevels] = useState(() => levelsOf(edited.now))

  useEffect(() => {
    log('open_audio', ['event'], 'open sound editor')
    return () => log('open_audio', ['event'], 'close sound editor')
  }, [])

  /** Takes over what an effect of an earlier opening has done meanwhile. */
  function catchUp() {
    const place = findSound(vm, sound)
    const present = place && vm.getSoundBuffer(place.index, place.target)
    if (!present || present === edited.from || present === edited.now.buffer) return
    edited.from = present
    history.remember(edited.now)
    show(playerOf(present))
  }
  useEffect(catchUp, [buffer])

  function show(next: AudioBufferPlayer) {
    stop()
    edited.now = next
    setTrim(null)
    setChunkLevels(levelsOf(next))
  }
  /** Answers whether the sound is still there. */
  function submitNewSamples(next: AudioBufferPlayer, skipUndo = false): boolean {
    if (!next.buffer || !replaceSamples(vm, sound, next.buffer)) return false
    if (!skipUndo) history.remember(edited.now)
    show(next)
    return true
  }
  function handleTrim() {
    if (!trim) return setTrim({ start: 0.05, end: 0.95 })
    const { buffer } = edited.now
    const kept = trimmed(buffer!.getChannelData(0), trim.start, trim.end)
    if (kept.length) submitNewSamples(new AudioBufferPlayer(kept, buffer!.sampleRate))
    else setTrim(null)
  }
  async function handleEffect(effect: EffectType) {
    catchUp()
    const { buffer } = edited.now
    try {
      const changed = await new AudioEffects(buffer!, effect).process()
      const next = playerOf(changed)
      if (submitNewSamples(next)) play(next)
    } catch (error) {
      console.warn(`No effect on ${buffer?.length} samples:`, error)
      layers.customAlert(damagedSound)
    }
  }
  function goTo(state: AudioBufferPlayer | undefined) {
    if (state && submitNewSamples(state, true)) play(state)
  }
  function handleChangeName(name: string) {
    const place = findSound(vm, sound)
    // Blocks could not name a sound without one.
    if (place && name.trim()) vm.renameSound(place.index, name)
  }

  return (
    <FirstUse load={load} onFail={onClose}>
      {({ SoundEditorView }) => (
        <SoundEditorView
          name={sound.name}
          chunkLevels={chunkLevels}
          duration={edited.now.buffer?.duration ?? 0}
          playhead={playhead}
          trim={trim}
          canUndo={history.canUndo}
          canRedo={history.canRedo}
          onChangeName={handleChangeName}
          onUndo={() => goTo(history.undo(edited.now))}
          onRedo={() => goTo(history.redo(edited.now))}
          onActivateTrim={handleTrim}
          onSetTrim={setTrim}
          onPlay={() => play(edited.now, trim?.start, trim?.end)}
          onStop={stop}
          onEffect={effect => {
            const before = effects.get(sound) ?? Promise.resolve()
            effects.set(
              sound,
              before.then(() => handleEffect(effect)),
            )
          }}
          onCancel={onClose}
        />
      )}
    </FirstUse>
  )
}

function levelsOf({ buffer }: AudioBufferPlayer): number[] {
  return buffer ? computeChunkedRMS(buffer.getChannelData(0), Math.ceil(buffer.length / levelCount)) : []
}
