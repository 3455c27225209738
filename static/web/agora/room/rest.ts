import { now } from '#common/clock'
import { AgoraSocketEvents } from '#common/school/second-class'
import endSound from '../../class-window/sounds/recess-end.mp3'
import { Watched } from '../../class-window/watched'
import type { RoomOwners } from './room'

/** The class server tells the time left each second; after so long without a word the rest ends by itself. */
const silence = 5000

/** A rest in the lesson. */
export class Rest extends Watched {
  /** Seconds left; 0 while there is none. */
  left = 0
  private watching: ReturnType<typeof setInterval> | undefined

  constructor({ connection, deviceCheck, media }: RoomOwners) {
    super()
    connection.socket.events.on(AgoraSocketEvents.REST_TIME_UPDATE, ({ id, rest }) => {
      if (deviceCheck.isOpen || !deviceCheck.wasDone || id !== connection.me.id) return
      this.stop()
      if (rest <= 0) return void media.voices.announce(endSound)
      this.left = rest
      const end = now() + rest * 1000 + silence
      // A computer that sleeps holds up a timer.
      this.watching = setInterval(() => now() >= end && this.stop(), 1000)
    })
  }

  stop(): void {
    clearInterval(this.watching)
    this.left = 0
  }
}
