/*
 * Keeps the cloud variables of works and passes changes on to connected pages over a WebSocket.
 * Each socket has one page entry, made on connecting and updated from the frames it sends. A
 * readable frame first settles which work and student the page belongs to, then changes, reads or
 * ranks values, and the answer goes to the sender or to the pages of the work. Starting, stopping
 * and closing pages also update the count of players.
 */
import type { WebSocket } from 'ws'
import { isText, perhaps, recordOf } from '#common/shape'
import type { Area } from '../core/service'
import { rankingFor } from './ranking'
import { CloudValues, changes } from './values'

/** What a page sends. Spelled so by the real server. */
export interface CloudFrame {
  opt_type: string
  variable_type?: string
  variable_id?: string
  project_id: string
  user_id: string
  opt_value_first?: string
  opt_value_second?: string
}

const isFrame = recordOf<CloudFrame>({
  opt_type: isText,
  variable_type: perhaps(isText),
  variable_id: perhaps(isText),
  project_id: isText,
  user_id: isText,
  opt_value_first: perhaps(isText),
  opt_value_second: perhaps(isText),
})

/** What cannot be read is none. */
function readFrame(text: string): CloudFrame | undefined {
  // Text that is no JSON, has the wrong shape, or leaves the work or student empty gives
  // undefined, and the socket handler then ignores it.
  try {
    const frame: unknown = JSON.parse(text)
    if (isFrame(frame) && frame.project_id && frame.user_id) return frame
  } catch {}
}

declare module '../core/control' {
  interface AreaControls {
    cloudData: {
      /** Every frame that has come, oldest first. */
      frames: CloudFrame[]
      values: CloudValues
    }
  }
}

/** A page, as its newest frame names it. */
interface Page {
  work: string
  student: string
  /** Its program runs. */
  isPlaying: boolean
  /** Answers after which a page says "disconnect" without leaving. */
  answered: number
}

const table = 'cloud-data'

/** Keeps the cloud variables of works, and tells all pages that play a work of each change. */
export const cloudData: Area = {
  name: 'cloud-data',
  register({ control, fields, sockets, store }) {
    const values = new CloudValues(store.table(table, () => ({})))
    const pages = new Map<WebSocket, Page>()
    control.areas.cloudData = { frames: [], values }

    const send = (socket: WebSocket, reply: object) => socket.send(JSON.stringify(reply))

    // Without a student every page of the work is told, the sender included; with one, only that
    // student's pages.
    function tell(work: string, reply: object, student?: string): void {
      for (const [socket, page] of pages)
        if (page.work === work && (student === undefined || page.student === student)) send(socket, reply)
    }

    function tellCount(work: string): void {
      const playing = [...pages.values()].filter(page => page.work === work && page.isPlaying)
      // Counts students, not pages: one student with two playing windows counts once.
      const extend_data = String(new Set(playing.map(({ student }) => student)).size)
      tell(work, { type: 'online_count', extend_data })
    }

    function play(page: Page, isPlaying: boolean): void {
      // A repeated state sends nothing. Otherwise the state is set before the count is taken,
      // because the count reads it from the pages.
      if (page.isPlaying === isPlaying) return
      page.isPlaying = isPlaying
      tellCount(page.work)
    }

    function take(socket: WebSocket, frame: CloudFrame): void {
      const { opt_type, variable_type = '', variable_id = '', project_id: work, user_id: student } = frame
      const page = pages.get(socket)!
      if (page.work !== work || page.student !== student) {
        // Leaves the old work while the page still carries its name, so that the players there get
        // the lower count.
        play(page, false)
        Object.assign(page, { work, student, answered: 0 })
      }
      // Types that start with "pri_" get a value for each student. For others the student is
      // absent, which also makes the update below go to all pages of the work.
      const place = {
        work,
        variable: variable_id,
        ...(variable_type.startsWith('pri_') && { student }),
      }
      // A function, as it is read both before a change and after it, when the stored result is
      // sent out.
      const value = () => values.get(place, variable_type.endsWith('list'))
      // The name comes from the client, so inherited ones such as "constructor" must not be found.
      const change = Object.hasOwn(changes, opt_type) ? changes[opt_type] : undefined
      if (change) {
        // Only programs that run change anything; this one may have lost its connection meanwhile.
        play(page, true)
        values.set(place, change(value(), frame.opt_value_first, frame.opt_value_second))
        store.changed(table)
        tell(work, { type: 'var_update', variable_id, value: value() }, place.student)
      } else if (opt_type === 'login') play(page, true)
      else if (opt_type === 'logout') play(page, false)
      else if (opt_type === 'disconnect') {
        // After two answers to var_create or var_delete, the next two disconnects only count down,
        // and a third one stops the page.
        if (page.answered > 0) page.answered--
        else play(page, false)
      } else if (opt_type === 'var_syn') send(socket, { type: 'var_update', variable_id, value: value() })
      else if (opt_type === 'var_create' || opt_type === 'var_delete') {
        // Creating stores whatever reading the variable gives now. Deleting goes by work and
        // variable alone, without the student.
        if (opt_type === 'var_create') values.set(place, value())
        else values.delete(work, variable_id)
        store.changed(table)
        page.answered++
        send(socket, { type: opt_type, variable_id, value: value() })
      } else if (opt_type === 'ranking_list') {
        const extend_data = rankingFor(
          student,
          values.ranking(work, variable_id, frame.opt_value_first === 'true'),
          fields,
        )
        send(socket, { type: 'ranking_list', variable_id, extend_data })
      }
    }

    sockets.ws('/websocket', socket => {
      pages.set(socket, { work: '', student: '', isPlaying: false, answered: 0 })
      socket.on('close', () => {
        // The page is looked up before it is deleted, and deleted before counting, so that it
        // neither counts nor is sent to.
        const page = pages.get(socket)!
        pages.delete(socket)
        if (page.isPlaying) tellCount(page.work)
      })
      return text => {
        const frame = readFrame(text)
        if (!frame) return
        if (control.keepsRequests) control.areas.cloudData.frames.push(frame)
        take(socket, frame)
      }
    })
  },
}
