/*
 * Creates the objects that own the state of a class, passing each one the owners it depends on,
 * and publishes the complete set in `openClass`. The route has one effect here: it picks the
 * workspace that `Work` is given.
 */
import type { ClassRoute } from '../shell/course-redirect'
import { Chat } from './chat/chat'
import { Connection } from './connection/connection'
import { DeviceCheck } from './device-check/device-check'
import { Exam } from './exam/exam'
import { Feedback } from './feedback/feedback'
import { Film } from './film/film'
import { Media } from './media/media'
import { People } from './people/people'
import { Questions } from './questions/questions'
import { Room } from './room/room'
import { Steering } from './steering/steering'
import { type ClassOwners, openClass } from './use-class'
import { Whiteboard } from './whiteboard/whiteboard'
import { blockWorkspace, robotWorkspace } from './workspace/block-workspace'
import type { MakeWorkspace } from './workspace/class-workspace'
import { pythonWorkspace } from './workspace/python-workspace'
import { Work } from './workspace/work'

/** Where the student works in each kind of class. */
const workspaces: Record<ClassRoute, MakeWorkspace> = {
  scratch: blockWorkspace,
  pythonClass: pythonWorkspace,
  rovik: robotWorkspace,
}

/**
 * Makes the owners of a class in their order, from which the panels take them. The page calls it in its set-up: what they
 * watch ends with it.
 */
export function openClassPage(route: ClassRoute): ClassOwners {
  // The order is that of dependence: each constructor takes owners made above it. Moving `film`
  // above `questions`, for example, would use a constant before it has a value.
  const connection = new Connection()
  const steering = new Steering(connection)
  const media = new Media(connection, steering)
  const deviceCheck = new DeviceCheck(connection, media)
  const whiteboard = new Whiteboard(connection.socket)
  const chat = new Chat(connection, steering)
  const people = new People(connection, steering, media)
  const questions = new Questions(connection, media, people)
  // For `'rovik'` this passes `robotWorkspace`; the record's type demands an entry for each route.
  const work = new Work({ connection, steering, media, chat, questions }, workspaces[route])
  const film = new Film({ connection, steering, media, chat, people, questions, work })
  const exam = new Exam(connection)
  const feedback = new Feedback(connection, work)
  const above = { connection, steering, media, deviceCheck, whiteboard, chat }
  const owners = { ...above, people, questions, work, film, exam, feedback }
  // `Room` comes last because it takes all the others. Until this assignment `openClass` keeps its
  // former value, so constructors must use what they are passed and not look up their siblings
  // there.
  openClass.value = { ...owners, room: new Room(owners) }
  return openClass.value
}
