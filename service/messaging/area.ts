/*
 * Carries the messages of a class over one socket path and a few HTTP routes, all working on one
 * `Conversations`. Whatever is written, by socket, by the batch route or through the control, ends
 * in `take`, which stores it, pushes it to its receivers, answers reports to teachers and tells
 * the listeners. `take` checks no rights, so `answer` and the batch route do that before calling
 * it. Messages and groups are in the stored tables, while channels and open pages are known only
 * in memory. Files go up and come down by HTTP.
 */
import { randomUUID } from 'node:crypto'
import { extname, join } from 'node:path'
import type { MultipartFile, MultipartValue } from '@fastify/multipart'
import type { FastifyRequest } from 'fastify'
import type { Socket } from 'socket.io'
import {
  type ChannelChange,
  type Delivery,
  isMessage,
  isMessagingEntry,
  isPageRequest,
  type MessageElement,
  type MessagingEntry,
  messagingPath,
  type NewMessage,
  type SentMessage,
} from '#common/school/messages'
import { isText, listOf } from '#common/shape'
import { ok, refusal, ServiceError } from '../core/replies'
import { hasSeat, shareClass } from '../core/seats'
import type { Area } from '../core/service'
import { UploadedFiles } from '../core/uploaded-files'
import { Conversations, historyRecord, type MessagingTables, recordOf } from './conversations'

/** What tests do as teacher and classmates, and what they see of the messages. */
export interface MessagingControl {
  /** Writes as anybody: a text, or whatever else a message can hold. */
  write(from: string, to: string, content: string | MessageElement): void
  /** Sends a record that steers the class, such as `{ type: 'LOCK', status: true }`. */
  command(from: string, to: string, record: object): void
  /** Whether this person's page has signed in: what is written before that does not reach a new one. */
  isPresent(person: string): boolean
  /** What lets anybody into the messages, such as the teacher. */
  login(person: string): { uid: string; token: string }
  /** What has reached a person, oldest first. */
  arrived(person: string): SentMessage[]
  /** The records among it. */
  records<Data = { type: string }>(person: string): Data[]
  /** Told of every message that the service takes. */
  onMessage(hear: (message: SentMessage) => void): void
  /** Off: the teacher's client keeps silent instead of acknowledging what a student's client reports. */
  acknowledges: boolean
  /**
   * Fixes who belongs to a group: the list replaces an earlier one, and from then on it decides
   * instead of the seats in the class.
   */
  setGroup(group: string, members: string[]): void
}

const isTexts = listOf(isText)

/**
 * Adds this area's entry to the shared type, so that `control.areas.messaging` is typed wherever
 * the control is used.
 */
declare module '../core/control' {
  interface AreaControls {
    messaging: MessagingControl
  }
}

/**
 * The parts of a multipart form: a text field is an object with its text under `value`, and each
 * part may be absent.
 */
interface UploadBody {
  file?: MultipartFile
  userID?: MultipartValue<string>
  userSig?: MultipartValue<string>
}

/** Messages between the people of a class, with their files and their history. */
export const messaging: Area = {
  name: 'messaging',
  register({ app, control, fields, now, signatures, sockets, store, student }) {
    const tables = store.table<MessagingTables>('messaging', () => ({ messages: [], groups: {} }))
    /** Persons by channel. */
    const channels = new Map<string, Set<string>>()
    // The function looks into `channels` at every call, so a message goes to whoever is in the
    // channel at that moment. A channel that nobody has entered gives an empty list.
    const conversations = new Conversations(tables, channel => [...(channels.get(channel) ?? [])])
    const files = new UploadedFiles(join(store.folder, 'messages'))
    const listeners: ((message: SentMessage) => void)[] = []
    /** Each person's page. */
    const present = new Map<string, { socket: Socket; page: string }>()

    // Does nothing for a person without an open page; the message stays in the tables, and `since`
    // finds it when the page connects. The sequence sent along is that of the last stored message,
    // whoever received that one.
    function deliver(person: string, messages: SentMessage[]): void {
      const delivery: Delivery = { messages, sequence: conversations.sequence }
      present.get(person)?.socket.emit('deliver', delivery)
    }

    // A message with the same sender and ID as a stored one gives back the stored one, with no
    // second delivery, acknowledgement or call of the listeners. So a client can send again when
    // it is unsure.
    function take(from: string, message: NewMessage): SentMessage {
      const known = conversations.find(from, message)
      if (known) return known
      const taken = conversations.add(from, message, now() / 1000)
      store.changed('messaging')
      for (const person of conversations.receivers(taken)) deliver(person, [taken])
      // Runs a `take` of its own inside this one, so listeners hear the acknowledgement before the
      // report that it answers, though its sequence is the higher one.
      acknowledge(taken)
      for (const hear of listeners) hear(taken)
      return taken
    }

    /** Students read and write only where they belong. */
    function belongsTo(group: string, person: string): boolean {
      // A fixed group goes by its list alone, for teachers too. `Object.hasOwn` keeps a name such
      // as `__proto__` from being found as a group. Elsewhere `u-7` needs a seat as student 7, and
      // persons without `u-` belong.
      if (Object.hasOwn(tables.groups, group)) return tables.groups[group]!.includes(person)
      return !person.startsWith('u-') || hasSeat(fields, Number(person.slice(2)), group)
    }

    function checkGroup(group: string, person: string): void {
      if (!belongsTo(group, person)) throw refusal(403, '你不在这个群里')
    }

    function checkReceiver(to: string, person: string): void {
      if (!shareClass(fields, person, to)) throw refusal(403, '你们不在同一个班里')
    }

    /** The others in the channel hear of it. */
    function changeChannel(channel: string, person: string, enters: boolean): void {
      // The set stays in the map when the last person leaves, so `newMessage` goes on treating the
      // name as a group.
      const members = channels.get(channel) ?? new Set()
      channels.set(channel, members)
      // Entering twice, or leaving without having entered, is no news and ends here.
      if (members.has(person) === enters) return
      // Taking the person out before the loop and adding them after it keeps them from being told
      // of their own change.
      members.delete(person)
      const change: ChannelChange = { channel, person, present: enters }
      for (const other of members) present.get(other)?.socket.emit('channel', change)
      if (enters) members.add(person)
    }

    /** The teacher's client tells the student's that a report has arrived. */
    function acknowledge({ from, to, elements }: SentMessage): void {
      // Anything but a readable custom message gives no sequence number, so an ordinary text ends
      // at the next line. A record `{ type: 'X', sequenceNumber: 5 }` from `u-7` to `t-3` is
      // answered from `t-3` to `u-7` with the value `X` and the number 5.
      const { type, sequenceNumber } = recordOf(elements[0])
      if (!messaging.acknowledges || !to.startsWith('t-') || !sequenceNumber) return
      messaging.command(to, from, {
        type: 'RESPONSE',
        value: type,
        sequenceNumber,
        isSystem: true,
        hidden: true,
      })
    }

    /** What a person asks for. What cannot be read is refused. */
    function answer(person: string, event: string, data: unknown): object {
      // Every branch tests the shape of the data before using it, and whatever fits none falls
      // through to the refusal at the end. The sender gets the stored message back, with its time
      // and sequence.
      if (event === 'send' && isMessage(data)) {
        const check = data.conversationType === 'GROUP' ? checkGroup : checkReceiver
        check(data.to, person)
        return take(person, data)
      }
      if (event === 'online' && isTexts(data))
        return Object.fromEntries(data.map(other => [other, present.has(other)]))
      if (event === 'enter' && isText(data)) {
        checkGroup(data, person)
        changeChannel(data, person, true)
        return {}
      }
      // Needs no check of the group, since leaving a channel that one is not in changes nothing.
      if (event === 'leave' && isText(data)) {
        changeChannel(data, person, false)
        return {}
      }
      if (event === 'older' && isPageRequest(data)) {
        const { conversationID, nextReqMessageID, count } = data
        // `GROUP5` is checked as group `5`. A conversation of two needs no check, because `older`
        // finds only messages that have this person at one end.
        if (conversationID.startsWith('GROUP')) checkGroup(conversationID.slice('GROUP'.length), person)
        return conversations.older(person, conversationID, nextReqMessageID, count)
      }
      throw refusal(400, '这条消息看不懂')
    }

    sockets.io(messagingPath, {
      admits: entry => isMessagingEntry(entry) && signatures.holds('messaging', entry.userID, entry.userSig),
      enter(socket) {
        const { userID, page, since, channels: entered = [] } = socket.handshake.auth as MessagingEntry
        const other = present.get(userID)
        // The same page connecting again takes its place quietly; only a different page of the
        // same person is told that it has been replaced.
        if (other && other.page !== page) other.socket.emit('kicked')
        // Has to come before `deliver`, which finds the socket through `present`.
        present.set(userID, { socket, page })
        for (const channel of entered) if (belongsTo(channel, userID)) changeChannel(channel, userID, true)
        // A page that names no sequence gets an empty delivery, which still tells it the current
        // sequence. One that names 12 gets what has reached this person from 13 on.
        deliver(userID, since === undefined ? [] : conversations.since(userID, since))
        socket.on('disconnect', () => {
          // A replaced socket may disconnect after its successor has connected. Without this line
          // that would mark the person as absent and take them out of the channels.
          if (present.get(userID)?.socket !== socket) return
          present.delete(userID)
          for (const channel of channels.keys()) changeChannel(channel, userID, false)
        })
        return (event, data) => ok(answer(userID, event, data))
      },
    })

    // Does not ask who is uploading; both routes settle that first. The name given by the uploader
    // adds only its ending, and the address uses the host that the client itself has called.
    async function keep(request: FastifyRequest): Promise<{ access_url: string }> {
      const { file } = request.body as UploadBody
      if (!file) throw new ServiceError(400, '没有文件')
      const name = files.keep(await file.toBuffer(), extname(file.filename))
      return { access_url: `http://${request.headers.host}/messaging/files/${name}` }
    }

    app.post<{ Body: UploadBody }>('/messaging/files', async request => {
      const { userID, userSig } = request.body
      if (!signatures.holds('messaging', userID?.value, userSig?.value))
        throw new ServiceError(401, '登录已失效，请重新登录')
      return keep(request)
    })
    app.post('/scratch-server/student/upload_im', async request => {
      student(request)
      return keep(request)
    })
    app.get<{ Params: { name: string } }>('/messaging/files/:name', async (request, reply) => {
      const { name } = request.params
      const content = await files.read(name)
      const type = types[extname(name)] ?? 'application/octet-stream'
      // A picture can hold a program.
      reply.header('content-security-policy', 'sandbox')
      return content ? reply.type(type).send(content) : reply.code(404).send()
    })

    // The message goes out as a custom one with `msg` as its data, so `[3, 4]` writes to `t-3` and
    // `t-4`. All receivers are checked before the first message is taken: one refusal means that
    // nobody gets anything.
    app.post<{ Body: { toId: number[]; msg: string } }>('/inclass/student/batchSendMsg', async request => {
      const from = `u-${student(request)}`
      const { toId, msg } = request.body
      if (!isText(msg)) throw refusal(400, '这条消息看不懂')
      const receivers = toId.map(id => `t-${id}`)
      for (const to of receivers) checkReceiver(to, from)
      for (const to of receivers) take(from, customMessage(to, msg))
      return ok({})
    })
    app.post<{ Body: { account1: string; account2: string; num: number; msgId: string | null } }>(
      '/inclass/student/getHistoryMessage',
      async request => {
        const person = `u-${student(request)}`
        const { account2, num, msgId } = request.body
        // The page comes oldest first and is returned newest first. `msgId` names its oldest
        // message, from which the next request goes further back; an empty page has neither
        // `msgId` nor `timeStamp`.
        const { messageList } = conversations.older(person, `C2C${account2}`, msgId, num)
        const [oldest] = messageList
        return ok({
          ...(oldest && { msgId: oldest.ID, timeStamp: oldest.time }),
          orginMessage: messageList.toReversed().map(message => JSON.stringify(historyRecord(message))),
        })
      },
    )

    // Hides the exported area of the same name within `register`. `acknowledge` can use it
    // although it stands further up, because no message is taken before `register` has run
    // through.
    const messaging: MessagingControl = {
      acknowledges: true,
      onMessage: hear => void listeners.push(hear),
      write(from, to, content) {
        const element: MessageElement =
          typeof content === 'string' ? { type: 'text', text: content } : content
        // Goes straight to `take`, past the checks in `answer`, so a test can write between any
        // two persons.
        take(from, newMessage(to, element))
      },
      command: (from, to, record) => void take(from, customMessage(to, JSON.stringify(record))),
      isPresent: person => present.has(person),
      login: person => ({ uid: person, token: signatures.sign('messaging', person) }),
      // For a channel this goes by who is in it when asked, not by who was there when the message
      // was written.
      arrived: person => tables.messages.filter(message => conversations.receivers(message).includes(person)),
      records: <Data>(person: string) =>
        messaging
          .arrived(person)
          .filter(({ elements }) => elements[0]?.type === 'custom')
          .map(({ elements }) => recordOf(elements[0]) as Data),
      setGroup(group, members) {
        tables.groups[group] = members
        store.changed('messaging')
      },
    }
    control.areas.messaging = messaging

    function newMessage(to: string, element: MessageElement): NewMessage {
      // A name that is neither a group nor a channel entered before is taken for a person. The
      // fresh ID keeps `take` from mistaking two equal texts for a repetition.
      const conversationType = to in tables.groups || channels.has(to) ? 'GROUP' : 'C2C'
      return { ID: randomUUID(), conversationType, to, elements: [element] }
    }

    function customMessage(to: string, data: string): NewMessage {
      return newMessage(to, { type: 'custom', data, description: '', extension: '' })
    }
  },
}

/**
 * Keyed by the ending with its dot, as `extname` returns it; an ending that is not listed is
 * served as plain bytes.
 */
const types: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.svg': 'image/svg+xml',
  '.gif': 'image/gif',
  '.mp3': 'audio/mpeg',
}
