/*
 * Builds the owners of one class page in the order of their dependencies: a constructor receives
 * owners made on earlier lines, so no line can move above one that it takes from. The finished
 * set, together with a room that gets all the others, is put into the shared openClass value and
 * returned to the caller.
 */
import { Chat } from './chat/chat'
import { Connection } from './connection/connection'
import { DeviceCheck } from './device-check/device-check'
import { Film } from './film/film'
import { Media } from './media/media'
import { People } from './people/people'
import { Questions } from './questions/questions'
import { Room } from './room/room'
import { Steering } from './steering/steering'
import { type ClassOwners, openClass } from './use-class'
import { Whiteboard } from './whiteboard/whiteboard'
import { Work } from './workspace/work'

/** Makes the owners of a class in their order, from which the panels take them. */
export function openClassPage(): ClassOwners {
  const connection = new Connection()
  const steering = new Steering()
  const media = new Media(connection, steering)
  const deviceCheck = new DeviceCheck(connection, media)
  const whiteboard = new Whiteboard(connection, deviceCheck)
  const chat = new Chat(connection, steering, media)
  const people = new People({ connection, steering, media, deviceCheck, chat })
  const questions = new Questions(chat, people)
  const work = new Work({ connection, chat, people, questions })
  const film = new Film({ connection, steering, people, questions, work })
  const above = { connection, steering, media, deviceCheck, whiteboard, chat }
  const owners = { ...above, people, questions, work, film }
  // The room needs the complete set, so it comes last, and openClass changes only once every
  // constructor has run.
  openClass.value = { ...owners, room: new Room(owners) }
  return openClass.value
}
