import { Chat } from './chat/chat'
import { Connection } from './connection/connection'
import { DeviceCheck } from './device-check/device-check'
import { Film } from './film/film'
import { Media } from './media/media'
import { People } from './people/people'
import { Questions } from './questions/questions'
import { Room } from './room/room'
import { type ClassOwners, openClass } from './use-class'
import { Whiteboard } from './whiteboard/whiteboard'
import { Work } from './workspace/work'

/** Makes the owners of a class in their order, from which the panels take them. */
export function openClassPage(): ClassOwners {
  const connection = new Connection()
  const media = new Media(connection)
  const deviceCheck = new DeviceCheck(connection, media)
  const whiteboard = new Whiteboard(connection, deviceCheck)
  const chat = new Chat(connection, media)
  const people = new People({ connection, media, deviceCheck, chat })
  const questions = new Questions(chat, people)
  const work = new Work(connection, people, questions)
  const film = new Film({ connection, media, whiteboard, people, questions, work })
  const owners = { connection, media, deviceCheck, whiteboard, chat, people, questions, work, film }
  openClass.value = { ...owners, room: new Room(owners) }
  return openClass.value
}
