/*
 * The test starts a real service on a temporary folder and speaks to it over HTTP, first going
 * through the catalogue's menu, listing and search, then taking one picture through upload,
 * saving, listing and deletion. The steps build on each other: the uploaded name goes into the
 * record, and the saved record's id is what both deletions aim at.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { assets } from '../assets/area'
import { startService } from '../core/service'
import { materials } from './area'

interface Listed {
  id: number
  title: string
  type: string
  cover_url: string
}

test('the catalogue is listed by tag and found by word; own materials belong to their student', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavomi-materials-'))
  const service = await startService({ folder, areas: [assets, materials] })
  const [lin, mo] = [1, 2].map(student => service.control.sessions.start(student))
  // The body's fields are spread after the status, so one called status would replace the HTTP
  // status. A reply that is not JSON makes the call reject.
  const ask = async (path: string, options?: RequestInit) => {
    const reply = await fetch(`${service.origin}/student/${path}`, options)
    return { status: reply.status, ...(await reply.json()) } as {
      status: number
      materials: Listed[]
      total: number
    } & Record<string, unknown>
  }
  try {
    const menu = (await ask('materials:menu')) as unknown as Record<string, { id: number; title: string }[]>
    const [tag] = menu.sprites!
    // Ten entries on page 2 need at least 20 in the tag; total counts the whole tag, not the page.
    const animals = await ask(`materials?category_id=${tag!.id}&type=SPRITE&page=2&per=10`)
    expect(animals.materials).toHaveLength(10)
    expect(animals.total).toBeGreaterThan(20)
    const cover = await fetch(`${service.origin}/assets/${animals.materials[0]!.cover_url}`)
    expect(await cover.text()).toContain('<svg')

    // The forest's title lacks this character: it is found because a backdrop's search words
    // include the titles of its drawings.
    const found = await ask(`materials?tags=${encodeURIComponent('树')}&types=SPRITE&types=BACKGROUND`)
    expect(new Set(found.materials.map(({ type }) => type))).toEqual(new Set(['SPRITE', 'BACKGROUND']))
    expect(found.materials.map(({ title }) => title)).toEqual(expect.arrayContaining(['大树', '森林']))

    const form = new FormData()
    // Two bytes will do, as the stored ending comes from the declared type.
    form.append('files', new File([new Uint8Array([1, 2])], '我的.png', { type: 'image/png' }))
    form.append('token', lin!)
    const { access_urls } = await ask('upload_mt', { method: 'POST', body: form })
    const [name] = access_urls as string[]
    expect(name).toMatch(/^[\da-f]{32}\.png$/)
    const record = { title: '我的', type: 'CHARACTER', cover_url: name, material_url: name, json: '[2,2,1]' }
    await ask('materials:batch', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ token: lin, materials: [record] }),
    })
    const own = (token?: string) => ask(`materials:user?type=CHARACTER&token=${token}`)
    const [kept] = (await own(lin)).materials
    expect(kept).toMatchObject(record)
    expect((await own(mo)).total).toBe(0)
    expect((await own('')).status).toBe(401)

    // The refusal must come first: once Lin has deleted the material, the same request would get
    // 404 instead of 403.
    const drop = (token?: string) => ask(`materials/${kept!.id}?token=${token}`, { method: 'DELETE' })
    expect((await drop(mo)).status).toBe(403)
    expect((await drop(lin)).status).toBe(200)
    expect((await own(lin)).total).toBe(0)
  } finally {
    await service.close()
    rmSync(folder, { recursive: true, force: true })
  }
})
