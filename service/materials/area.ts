/*
 * Materials come from two sources here: a catalogue made once, when it is first needed, and a
 * table of what students saved themselves. Lists from both go through the same paging, which sends
 * only the fields meant for clients. An upload merely puts a picture among the assets; a later
 * batch request records it for its student, and saving and deleting both report the table as
 * changed. Both path prefixes serve the same data, while the themes under /img are drawn anew for
 * each request.
 */
import { createHash } from 'node:crypto'
import type { MultipartFile } from '@fastify/multipart'
import { ServiceError } from '../core/replies'
import type { Area } from '../core/service'
import { type Catalogue, type Material, makeCatalogue, type Tag } from './catalogue'
import { drawScene } from './pictures'
import { themes } from './themes'

declare module '../core/control' {
  interface AreaControls {
    materials: MaterialControl
  }
}

export interface MaterialControl {
  /** Puts another group before the others of its kind. */
  addTag(kind: keyof Catalogue, title: string, materials: Omit<Tag['materials'][number], 'id'>[]): void
}

interface OwnMaterial extends Material {
  student: number
}

/**
 * A parameter given more than once arrives as a list, so tags and types allow both forms; numbers
 * arrive as text.
 */
interface ListQuery {
  category_id?: string
  tags?: string | string[]
  type?: string
  types?: string | string[]
  page?: string
  per?: string
}

const pictureEndings: Record<string, string> = { 'image/png': 'png', 'image/jpeg': 'jpg' }

/** What children choose sprites, costumes, backdrops and sounds from, and the pictures that they keep there. */
export const materials: Area = {
  name: 'materials',
  register({ app, store, control, student }) {
    // The catalogue counts its ids from 1; these begin at 1000001, to keep the two apart.
    const own = store.table<{ materials: OwnMaterial[]; lastId: number }>('materials', () => ({
      materials: [],
      lastId: 1_000_000,
    }))
    let made: Promise<Catalogue> | undefined
    // The promise itself is kept, so requests that come while the catalogue is being made wait for
    // the same one.
    const catalogue = () => {
      made ??= makeCatalogue(control.areas.assets.put)
      return made
    }
    control.areas.materials = {
      addTag(kind, title, added) {
        // Ids are taken at once, the group's before those of its entries: a first group with two
        // materials gets 1000001, then 1000002 and 1000003.
        const id = ++own.lastId
        const entries = added.map(material => ({ id: ++own.lastId, ...material }))
        // Before every request that comes after this call.
        void catalogue().then(made => made[kind].unshift({ id, title, materials: entries }))
      },
    }

    async function find({ category_id, tags, type, types = type }: ListQuery): Promise<Material[]> {
      const all = Object.values(await catalogue()).flat() as Tag[]
      // A category decides alone: type and words are not looked at, and an unknown id gives an
      // empty list.
      if (category_id) return all.find(({ id }) => id === Number(category_id))?.materials ?? []
      // With no words nothing is found. Blank ones are skipped below, since every text includes
      // the empty string.
      const words = [tags ?? []].flat().map(word => word.trim())
      const wanted = [types ?? []].flat()
      return all
        .flatMap(tag => tag.materials)
        .filter(material => wanted.includes(material.type))
        .filter(({ title, words: more = '' }) =>
          words.some(word => word && `${title} ${more}`.includes(word)),
        )
    }

    function page(found: Material[], { page = '1', per = '100' }: ListQuery) {
      // Pages count from 1: page 2 with 10 per page takes the entries from index 10 up to, but not
      // including, 20.
      const from = (Number(page) - 1) * Number(per)
      return {
        materials: found
          .slice(from, from + Number(per))
          .map(({ id, title, type, cover_url, material_url, json }) => ({
            id,
            title,
            type,
            cover_url,
            material_url,
            json,
          })),
        total: found.length,
      }
    }

    for (const base of ['/scratch-server/student', '/student']) {
      // The doubled colon stands for a plain one in the address, where a single one would begin a
      // parameter: this answers /student/materials:menu.
      app.get(`${base}/materials::menu`, async () =>
        Object.fromEntries(
          Object.entries(await catalogue()).map(([kind, tags]: [string, Tag[]]) => [
            kind,
            tags.map(({ id, title }) => ({ id, title })),
          ]),
        ),
      )

      app.get<{ Querystring: ListQuery }>(`${base}/materials`, async ({ query }) =>
        page(await find(query), query),
      )

      app.get<{ Querystring: ListQuery }>(`${base}/materials::user`, async request => {
        const owner = student(request)
        const { query } = request
        return page(
          own.materials.filter(material => material.student === owner && material.type === query.type),
          query,
        )
      })

      app.post<{ Body: { files?: MultipartFile } }>(`${base}/upload_mt`, async request => {
        student(request)
        const { files } = request.body
        // A speed test: its zeros have done their work by coming here.
        if (files?.mimetype === 'application/octet-stream') return { access_urls: [] }
        // A missing file and a type without an ending here both lead to the same 400.
        const ending = pictureEndings[files?.mimetype ?? '']
        if (!files || !ending) throw new ServiceError(400, '只能上传图片')
        const picture = await files.toBuffer()
        // The name follows from the content, so the same picture sent twice gets the same name.
        const name = `${createHash('md5').update(picture).digest('hex')}.${ending}`
        control.areas.assets.put(name, picture)
        return { access_urls: [name] }
      })

      app.post<{ Body: { materials: Omit<Material, 'id'>[] } }>(`${base}/materials::batch`, async request => {
        const owner = student(request)
        // The id and the student are set here and not taken from the body. A batch keeps its own
        // order in front of the older entries.
        const added = request.body.materials.map(({ title, type, cover_url, material_url, json }) => ({
          id: ++own.lastId,
          student: owner,
          title,
          type,
          cover_url,
          material_url,
          json,
        }))
        // The newest first.
        own.materials.unshift(...added)
        store.changed('materials')
        return {}
      })

      app.delete<{ Params: { id: string } }>(`${base}/materials/:id`, async request => {
        const owner = student(request)
        const material = own.materials.find(({ id }) => id === Number(request.params.id))
        if (!material) throw new ServiceError(404, '素材不存在')
        if (material.student !== owner) throw new ServiceError(403, '这不是你的素材')
        // The list is replaced, not changed in place, so it has to be read through own each time.
        own.materials = own.materials.filter(other => other !== material)
        store.changed('materials')
        return {}
      })
    }

    app.get<{ Params: { name: string } }>('/img/:name', async (request, reply) => {
      const { name } = request.params
      // A plain lookup would also find what every object inherits, such as constructor.
      if (!Object.hasOwn(themes, name)) throw new ServiceError(404, '图片不存在')
      return reply.type('image/svg+xml').send(drawScene(themes[name]!))
    })
  },
}
