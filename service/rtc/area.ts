import type { Socket } from 'socket.io'
import {
  type MediaKind,
  type MemberEvents,
  mediaRoomPath,
  type RoomEntry,
  type RoomMember,
} from '#common/school/media-room'
import { hasSeat } from '../core/seats'
import type { Area } from '../core/service'

interface Seat extends RoomMember {
  room: string
  socket: Socket
}

/** What tests see of the rooms for sound and picture, and do to them. */
export interface RtcControl {
  /** Everybody who has entered a room, oldest entry first. */
  entries: string[]
  /** Who is in a room, and what each one sends. */
  members(room: RoomEntry['room']): RoomMember[]
  /** What lets anybody into a room, such as the teacher. */
  entry(person: string, room: RoomEntry['room']): RoomEntry
  /** Takes somebody out of the room. */
  remove(person: string): void
  /** Breaks somebody's connection. */
  drop(person: string): void
  /** Breaks it as soon as the person next enters, or tells the others this; answers when that has happened. */
  dropAt(person: string, moment: Moment): Promise<void>
}

type Moment = 'enter' | keyof MemberEvents

declare module '../core/control' {
  interface AreaControls {
    rtc: RtcControl
  }
}

/** Brings the people of a class together. Sound and picture themselves go from one to the other, not through here. */
export const rtc: Area = {
  name: 'rtc',
  register({ control, fields, signatures, sockets }) {
    const seats = new Map<string, Seat>()
    const seatOf = (person: string) => {
      const seat = seats.get(person)
      if (!seat) throw new Error(`${person} is in no room`)
      return seat
    }
    const membersOf = (room: string) =>
      [...seats.values()]
        .filter(seat => seat.room === room)
        .map(({ person, sends }): RoomMember => ({ person, sends }))

    const drops = new Map<string, { moment: Moment; done(): void }>()
    const reached = (person: string, moment: string) => {
      const due = drops.get(person)
      if (due?.moment !== moment) return
      drops.delete(person)
      seatOf(person).socket.conn.close()
      due.done()
    }

    /** Students see and hear their own class. With their screen they are there a second time. */
    function belongsTo(room: unknown, person: string): boolean {
      const student = /^u-(?:s-)?(\d+)$/.exec(person)?.[1]
      return (
        !student || hasSeat(fields, Number(student), typeof room === 'number' ? `room-${room}` : String(room))
      )
    }

    const server = sockets.io(mediaRoomPath, {
      admits: ({ person, room, signature }) =>
        signatures.holds('media', person, signature) && belongsTo(room, person as string),
      enter(socket) {
        const entry = socket.handshake.auth as RoomEntry
        const { person } = entry
        const room = String(entry.room)
        // The newest page of a person counts.
        seats.get(person)?.socket.disconnect(true)
        const seat: Seat = { person, room, socket, sends: [] }
        socket.emit('members', membersOf(room))
        seats.set(person, seat)
        if (control.keepsRequests) control.areas.rtc.entries.push(person)
        socket.join(room)
        socket.to(room).emit('member', { person, sends: [] })
        reached(person, 'enter')

        socket.on('disconnect', () => {
          if (seats.get(person) !== seat) return
          seats.delete(person)
          server.to(room).emit('left', person)
        })
        return (event, data) => {
          if (event === 'sends') {
            const kinds: MemberEvents['sends'] = data
            seat.sends = (['audio', 'video'] satisfies MediaKind[]).filter(kind => kinds.includes(kind))
            socket.to(room).emit('member', { person, sends: seat.sends })
          } else if (event === 'signal') {
            const { to, ...signal }: MemberEvents['signal'] = data
            const other = seats.get(to)
            if (other?.room === room) other.socket.emit('signal', person, signal)
          }
          reached(person, event)
          return {}
        }
      },
    })

    control.areas.rtc = {
      entries: [],
      members: room => membersOf(String(room)),
      entry: (person, room) => ({ person, room, signature: signatures.sign('media', person) }),
      remove(person) {
        const { socket } = seatOf(person)
        socket.emit('removed')
        socket.disconnect(true)
      },
      drop: person => seatOf(person).socket.conn.close(),
      dropAt: (person, moment) => new Promise(done => drops.set(person, { moment, done })),
    }
  },
}
