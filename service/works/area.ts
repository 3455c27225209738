/*
 * Keeps the students' works in one stored table, and serves the routes that save, list, change,
 * publish and delete them. A save puts its work at the front, and the lists and the search for the
 * last submit rely on that order. Publishing fills a work's `program`, which opens it to the
 * public page and its QR code. The routes that change the table call `changed` afterwards, and
 * other areas reach the same table through `control` or add to replies through `fields`.
 */
import qrcode from 'qrcode'
import type { LastSubmit, SavedWork, SaveRecord } from '#common/school/work'
import pythonCover from '../../common/python-work.svg?raw'
import robotCover from '../../common/robot-work.svg?raw'
import { ok, refusal, ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { decodeText, type Work, type WorkTables } from './records'
import { noWorkPage, workPage } from './work-page'

/**
 * Declaration merging types what `register` puts on control.areas below.
 */
declare module '../core/control' {
  interface AreaControls {
    works: WorkTables
    /** The teacher has marked it: the next try is another work. */
    finishWork(work: Work): void
  }
}

declare module '../core/shared-records' {
  interface SharedRecords {
    work: Work
    /** By this code a phone shows a work. */
    workCode: { id: number }
  }
}

/** The students' works: saved through the object storage, listed, published and deleted here. */
export const works: Area = {
  name: 'works',
  register({ app, store, control, sessions, fields, now, student }) {
    // One counter numbers works, reservations and publications alike, so a publication's id never
    // equals that of a work. The public page depends on this, as it accepts either.
    const tables = store.table<WorkTables>('works', () => ({ works: [], reserved: {}, nextId: 70001 }))
    const changed = () => store.changed('works')
    control.areas.works = tables
    control.areas.finishWork = work => {
      work.status = 'FINISHED'
      changed()
    }

    // Ids come as text from a route and as numbers from a body, hence the conversion. What is not
    // a number becomes NaN, which equals no id and ends in the 404.
    function ownWork(owner: number, id: unknown): Work {
      const work = tables.works.find(candidate => candidate.id === Number(id))
      if (!work) throw new ServiceError(404, '没有找到这个作品')
      if (work.student !== owner) throw new ServiceError(403, '这不是你的作品')
      return work
    }

    /** The file's address has both of its names: uploads call it one way, lists the other. */
    const reply = (work: Work) => ({
      ...work,
      projects_url: work.scratch_url,
      audio_url: work.program?.audio_url,
      ...fields.of('work', work),
    })

    // The table runs from newest to oldest, so the reversed copy gives the homework saved longest
    // ago first. Without a course the list is empty.
    fields.add('lesson', ({ student, course }) => ({
      user_homeworks: tables.works
        .filter(
          work => work.student === student && course?.homeworks?.some(({ id }) => id === work.homework_id),
        )
        .toReversed(),
    }))

    fields.add('marked', ({ work: id }) => {
      const work = tables.works.find(candidate => candidate.id === id)
      return work && { work: reply(work) }
    })

    app.post<{ Body: SaveRecord }>('/works/saved', async ({ body }) => {
      const owner = sessions.studentOf(body.token)
      if (owner === undefined) throw new ServiceError(401, '登录已失效，请重新登录')
      const { project } = body
      // A reserved id has no work yet, so looking it up would end in a 404. It counts only for the
      // student who drew it, and is used up by the first save; later ones find the work itself.
      const isReserved = tables.reserved[String(project.id)] === owner
      if (isReserved) delete tables.reserved[String(project.id)]
      const type = project.type ?? 'NORMAL'
      // Only op_type 2 changes an existing work. Any other value makes a new one, even if the
      // project carries an id.
      const named = body.op_type === 2 && !isReserved ? ownWork(owner, project.id) : undefined
      // What was handed in stays as the teacher got it: changed on its own account it becomes another work.
      const old = named?.type === type ? named : undefined
      // An empty name falls back to the old one, as `||` skips empty text, while an empty
      // description or guide replaces the old text, as `??` skips only null and undefined.
      const work: Work = {
        id: isReserved ? Number(project.id) : (old?.id ?? tables.nextId++),
        student: owner,
        name: decodeText(project.name) || old?.name || '未命名',
        description: decodeText(project.description) ?? old?.description ?? '',
        operation_guide: decodeText(project.operation_guide) ?? old?.operation_guide ?? '',
        type,
        status: project.status ?? 'DRAFT',
        relation_id: project.relation_id ?? null,
        homework_id: type === 'HOMEWORK' ? Number(project.relation_id) : null,
        project_subordinate: body.project_subordinate ?? project.project_subordinate ?? 0,
        cover_url: body.cover_url ?? old?.cover_url ?? '',
        scratch_url: body.scratch_url ?? body.projects_url ?? '',
        updated: now(),
        create_time: old?.create_time ?? new Date(now()).toISOString(),
        program: old?.program ?? null,
        ...(project.offline_class_id && { offline_class_id: project.offline_class_id }),
      }
      // The new object replaces the old one and moves to the front: saving A in [B, A] gives [A,
      // B]. A reference to the old object no longer leads into the table.
      tables.works = [work, ...tables.works.filter(candidate => candidate !== old)]
      changed()
      // Counted after the work is in the table, so a student's first work of a type gets 1. Saving
      // it again leaves the count as it was.
      const sequence = tables.works.filter(
        other => other.student === owner && other.type === work.type,
      ).length
      return { project: { ...reply(work), sequence } }
    })

    for (const base of ['/scratch-server/student', '/student']) {
      app.get<{ Querystring: Record<string, string> }>(`${base}/projects`, async request => {
        const owner = student(request)
        // The block IDE does not say which kind of works it wants.
        const { per = '12', page = '1', project_subordinate = '0', category } = request.query
        // Category 2 asks for the works that are not NORMAL, any other value for the NORMAL ones,
        // and none at all for both.
        const found = tables.works.filter(
          work =>
            work.student === owner &&
            work.project_subordinate === Number(project_subordinate) &&
            (category === undefined || (category === '2') === (work.type !== 'NORMAL')),
        )
        // Pages count from 1: with 12 per page, page 2 starts at index 12 and ends before 24.
        // `total` counts the matches before the cut.
        const from = (Number(page) - 1) * Number(per)
        return { projects: found.slice(from, from + Number(per)).map(reply), total: found.length }
      })

      app.get<{ Params: { id: string } }>(`${base}/projects/:id`, async request => ({
        project: reply(ownWork(student(request), request.params.id)),
      }))

      app.patch<{ Params: { id: string }; Body: { project?: Partial<Work> } }>(
        `${base}/projects/:id`,
        async request => {
          const work = ownWork(student(request), request.params.id)
          const { name, description, operation_guide } = request.body.project ?? {}
          // As in a save, an empty name keeps the old one, but empty texts clear theirs.
          Object.assign(work, {
            name: name || work.name,
            description: description ?? work.description,
            operation_guide: operation_guide ?? work.operation_guide,
          })
          changed()
          return { project: work }
        },
      )

      app.delete<{ Params: { id: string } }>(`${base}/projects/:id`, async request => {
        const work = ownWork(student(request), request.params.id)
        if (work.type !== 'NORMAL') throw new ServiceError(400, '课堂作品和作业不能删除')
        tables.works = tables.works.filter(candidate => candidate !== work)
        changed()
        return {}
      })

      interface Publishing {
        project_id: number
        name?: string | null
        description?: string | null
        summary?: string | null
        operation_guide?: string | null
        audio_url?: string
      }
      app.post<{ Body: { program: Publishing } }>(`${base}/programs`, async request => {
        const { project_id, name, description, summary, operation_guide, audio_url } = request.body.program
        const work = ownWork(student(request), project_id)
        // Sharing sends no texts of its own.
        work.name = name || work.name
        // The text may come under either name; `description` wins if both are there.
        work.description = description ?? summary ?? work.description
        work.operation_guide = operation_guide ?? work.operation_guide
        // The default draws a number only if the work has no publication yet. Publishing work
        // 70001 first may give 70002, and publishing it again keeps 70002, so codes already drawn
        // still lead to it. The old recording stays too if none is sent.
        const { id = tables.nextId++, audio_url: old = '' } = work.program ?? {}
        // The publication holds copies of the texts: a later patch of the work does not reach them
        // until it is published again.
        work.program = {
          id,
          name: work.name,
          summary: work.description,
          audio_url: audio_url ?? old,
        }
        changed()
        return { program: work.program }
      })

      app.delete<{ Params: { id: string } }>(`${base}/programs/:id`, async request => {
        const owner = student(request)
        const published = tables.works.find(({ program }) => program?.id === Number(request.params.id))
        // If no work has this publication, the id is undefined and ownWork answers 404; for
        // another student's work it answers 403.
        ownWork(owner, published?.id).program = null
        changed()
        return {}
      })
    }

    app.post<{ Body: { study_schedule_id?: number } }>('/student/student/get_last_submit', async request => {
      const owner = student(request)
      // A save here stores no study_schedule_id, so the search runs over the replies, to which
      // `fields` can add one. The first match is the latest save.
      const submitted = tables.works
        .filter(work => work.student === owner && work.type === 'COURSE_SUBMIT')
        .map(reply)
        .find((work: SavedWork) => work.study_schedule_id === request.body.study_schedule_id)
      if (!submitted) return ok<LastSubmit>({ project: null })
      const stars = { integrals_num: 10, with_audio_integrals_num: 15 }
      return ok<LastSubmit>({ project: submitted, has_issued: submitted.program !== null, ...stars })
    })

    for (const base of ['/student/student', '/student']) {
      app.get(`${base}/project/gen_id`, async request => {
        const id = tables.nextId++
        // Ties the number to the student until the first save; one that is never saved is not
        // given out again.
        tables.reserved[id] = student(request)
        changed()
        return ok({ project_id: id })
      })

      app.post<{ Body: { project_id?: unknown; page?: string } }>(
        `${base}/getCommunityUserQrCode`,
        async request => {
          student(request)
          const id = Number(request.body.project_id)
          const work = tables.works.find(work => work.id === id)
          if (!work) throw refusal(1, '没有找到这个作品')
          // The host is the one the client itself used, so the address leads back to this service
          // by the same way.
          const url = `http://${request.headers.host}/works/qr/${work.program?.id ?? id}.svg`
          return ok({ url, ...fields.of('workCode', { id }) })
        },
      )
    }

    for (const [kind, cover] of Object.entries({ python: pythonCover, robot: robotCover }))
      app.get(`/works/${kind}.svg`, (_request, reply) => reply.type('image/svg+xml').send(cover))

    app.get<{ Params: { name: string } }>('/works/qr/:name', async (request, reply) => {
      // parseInt stops at the first character that is no digit, so 70002.svg gives 70002.
      const text = `http://${request.headers.host}/works/workDetail?id=${Number.parseInt(request.params.name, 10)}`
      return reply.type('image/svg+xml').send(await qrcode.toString(text, { type: 'svg', margin: 1 }))
    })

    // The id is the publication's, or the work's own: some codes are drawn before it is published.
    app.get<{ Querystring: { id?: string } }>('/works/workDetail', ({ query }, reply) => {
      // Unpublished works are passed over even when their own id matches, so a code drawn early
      // starts to work with the publication.
      const work = tables.works.find(
        ({ id, program }) => program && [program.id, id].includes(Number(query.id)),
      )
      reply.type('text/html; charset=utf-8')
      return work ? reply.send(workPage(work)) : reply.code(404).send(noWorkPage)
    })
  },
}
