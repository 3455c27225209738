import { cancelAudio, playAudio } from '#common/sounds'
import { Watched } from './watched'

/** An announcement that gets stuck must not hold up the lesson. */
const longest = 8000

/** The mark of a chat's line, and where its sound is. */
type Line = string | number
type Sound = string | Blob

/**
 * What speaks to the student beside people and films: the page's announcements, and voice notes of the chat. One speaks
 * at a time, and films wait for it.
 */
export class Voices extends Watched {
  /** The line whose voice note is heard, or comes after the announcement. */
  note: Line | undefined
  /** The student speaks a note: a film would be heard in it. */
  isRecording = false
  private announcement: object | undefined
  private player: HTMLAudioElement | undefined
  /** The line whose note is in the player: pressed again, it goes on where it was. */
  private loaded: Line | undefined
  /** Follows a note that has been heard to its end. */
  private heard = () => {}

  get areHeard(): boolean {
    return this.isRecording || this.note !== undefined || this.announcement !== undefined
  }

  /** Settles when it has been spoken. @param keepsNote one that plays goes on afterwards */
  async announce(sound: string, { limit = longest, keepsNote = false } = {}): Promise<void> {
    if (keepsNote) this.player?.pause()
    else if (!this.announcement) this.endNote()
    const own = {}
    this.announcement = own
    const late = setTimeout(cancelAudio, limit)
    await playAudio(sound).catch(() => {})
    clearTimeout(late)
    // What has been announced may speak itself, before a note that waits.
    setTimeout(() => this.announcement === own && this.goOn())
  }

  endAnnouncement(): void {
    if (!this.announcement) return
    cancelAudio()
    this.goOn()
  }

  private goOn(): void {
    this.announcement = undefined
    if (this.note !== undefined) this.playNote()
  }

  /** The student has pressed a note: it plays, or ends. */
  pressNote(line: Line, sound: Sound, heard = () => {}): void {
    const ends = this.note === line
    this.endNote()
    if (ends) return
    this.note = line
    this.heard = heard
    if (this.loaded !== line) this.load(line, sound)
    if (!this.announcement) this.playNote()
  }

  private load(line: Line, sound: Sound): void {
    this.player ??= new Audio()
    this.player.onerror = () => this.lose()
    URL.revokeObjectURL(this.player.src)
    this.player.src = typeof sound === 'string' ? sound : URL.createObjectURL(sound)
    this.loaded = line
  }

  private playNote(): void {
    const { player, heard } = this
    player!.onended = () => {
      this.note = undefined
      heard()
    }
    player!.play().catch(({ name }: DOMException) => name === 'AbortError' || this.lose())
  }

  /** It cannot be played. Pressed again, it is loaded anew. */
  private lose(): void {
    this.endNote()
    this.loaded = undefined
  }

  endNote(): void {
    this.player?.pause()
    this.note = undefined
  }
}
