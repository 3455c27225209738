import { cancelAudio, playAudio } from '#common/sounds'
import { Watched } from '../../class-window/watched'

/** An announcement that has not ended by then may never load. */
const longest = 6000

/**
 * What speaks to the student beside people and films: the page's announcements, and voice notes of the chat. One speaks
 * at a time, and films wait for it.
 */
export class Voices extends Watched {
  /** The chat line whose voice note is heard, or comes after the announcement. */
  note: number | undefined
  private announcement: object | undefined
  private player: HTMLAudioElement | undefined
  /** The line whose note is in the player: pressed again, it goes on where it was. */
  private loaded: number | undefined

  get areHeard(): boolean {
    return this.note !== undefined || this.announcement !== undefined
  }

  async announce(sound: string): Promise<void> {
    this.endNote()
    const own = {}
    this.announcement = own
    const late = new Promise<void>(done => setTimeout(done, longest))
    await Promise.race([playAudio(sound).catch(() => {}), late])
    if (this.announcement !== own) return
    this.endAnnouncement()
    if (this.note !== undefined) this.playNote()
  }

  endAnnouncement(): void {
    if (this.announcement) cancelAudio()
    this.announcement = undefined
  }

  /** The student has pressed a note: it plays, or ends. */
  pressNote(line: number, sound: Blob): void {
    const isPlaying = this.note === line
    this.endNote()
    if (isPlaying) return
    this.note = line
    if (this.loaded !== line) this.load(line, sound)
    if (!this.announcement) this.playNote()
  }

  private load(line: number, sound: Blob): void {
    this.player ??= new Audio()
    URL.revokeObjectURL(this.player.src)
    this.player.src = URL.createObjectURL(sound)
    this.loaded = line
  }

  private playNote(): void {
    const { note, player } = this
    const ended = () => {
      if (this.note === note) this.note = undefined
    }
    player!.onended = ended
    player!.play().catch(({ name }: DOMException) => name === 'AbortError' || ended())
  }

  endNote(): void {
    this.player?.pause()
    this.note = undefined
  }
}
