/*
 * makeCatalogue draws the costumes and backdrops and synthesizes the sounds, hands each file to
 * put, and returns groups of materials that refer to those files by name. One counter numbers the
 * tags and materials of all four kinds, so ids stay distinct across them, and they shift when a
 * group or an entry is added before others. The kinds are built in the order in which they are
 * returned, sprites first.
 */
import { createHash } from 'node:crypto'
import { createMp3Encoder } from 'wasm-media-encoders'
import { encodeWav } from '#common/wav'
import { scenes } from './backdrops'
import { costumeSize, drawCostume, drawScene } from './pictures'
import { compressed, sounds } from './sounds'
import { drawings } from './sprites'
import { rate, synthesize } from './synth'

/** A material as clients get it. */
export interface Material {
  id: number
  title: string
  type: string
  /** Names of files in the asset folder. */
  cover_url?: string
  material_url?: string
  /** What is needed to add it, as JSON text. */
  json?: string
}

export interface Tag {
  id: number
  title: string
  /** `words`: searches find it by them, beside its title. */
  materials: (Material & { words?: string })[]
}

/**
 * The menu sends these keys to clients as they stand, so renaming one changes what they receive.
 */
export interface Catalogue {
  characters: Tag[]
  sprites: Tag[]
  backgrounds: Tag[]
  audios: Tag[]
}

/** @param put stores a file in the asset folder */
export async function makeCatalogue(
  put: (name: string, data: string | Uint8Array) => void,
): Promise<Catalogue> {
  let lastId = 0
  const store = (data: string | Uint8Array, ending = 'svg') => {
    const name = `${createHash('md5').update(data).digest('hex')}.${ending}`
    put(name, data)
    return name
  }
  // A group's title is its key up to the first space, while the whole key goes along as search
  // words. Keys with the same first word share a tag: 'A b' and 'A c' give one tag A with the
  // entries of both.
  const tags = <Entry>(
    groups: Record<string, Record<string, Entry>>,
    materials: (title: string, entry: Entry, words: string) => Omit<Tag['materials'][number], 'id'>[],
  ): Tag[] => {
    const found = new Map<string, Tag>()
    for (const [words, group] of Object.entries(groups)) {
      const title = words.split(' ')[0]!
      const tag = found.get(title) ?? { id: ++lastId, title, materials: [] }
      found.set(title, tag)
      for (const [name, entry] of Object.entries(group))
        for (const material of materials(name, entry, words))
          tag.materials.push({ id: ++lastId, ...material })
    }
    return [...found.values()]
  }

  const costumes = new Map<string, string>()
  // Sprites and characters use the same drawings, so the second of them finds its costumes here,
  // and nothing is drawn or stored twice.
  const costume = (icon: string) => {
    const name = costumes.get(icon) ?? store(drawCostume(icon))
    costumes.set(icon, name)
    return name
  }
  const centre = costumeSize / 2
  // Leads from a drawing back to its title; a drawing listed under two titles keeps the later one.
  const titles = new Map(
    Object.values(drawings)
      .flatMap(group => Object.entries(group))
      .flatMap(([title, icons]) => icons.split(' ').map(icon => [icon, title] as const)),
  )

  // Awaited here, because the callbacks below run without waiting.
  const mp3 = await createMp3Encoder()

  return {
    sprites: tags(drawings, (title, icons, words) => {
      // Two names parted by a space make one sprite with two costumes, the first of which is its
      // cover; characters get an entry for each.
      const pictures = icons.split(' ').map(costume)
      const description = {
        objName: title,
        costumes: pictures.map((picture, index) => ({
          costumeName: `${title}${index + 1}`,
          baseLayerID: -1,
          baseLayerMD5: picture,
          bitmapResolution: 1,
          rotationCenterX: centre,
          rotationCenterY: centre,
        })),
        sounds: [],
        currentCostumeIndex: 0,
        scratchX: 0,
        scratchY: 0,
        scale: 1,
        direction: 0,
        rotationStyle: 'normal',
        isDraggable: false,
        visible: true,
      }
      return [{ title, words, type: 'SPRITE', cover_url: pictures[0], json: JSON.stringify(description) }]
    }),
    characters: tags(drawings, (title, icons, words) =>
      icons.split(' ').map((icon, index, all) => ({
        title: all.length > 1 ? `${title}${index + 1}` : title,
        words,
        type: 'CHARACTER',
        cover_url: costume(icon),
        material_url: costume(icon),
        json: JSON.stringify([centre, centre, 1]),
      })),
    ),
    backgrounds: tags(scenes, (title, scene, words) => {
      const picture = store(drawScene(scene))
      // The default must match the one in drawScene, as json gives the scene's size; the margin
      // drawn around it is not counted.
      const { size = [960, 720], things } = scene
      return [
        {
          title,
          // Whoever looks for trees finds the forest too.
          words: [words, ...things.map(([icon]) => titles.get(icon))].join(' '),
          type: 'BACKGROUND',
          cover_url: picture,
          material_url: picture,
          json: JSON.stringify([...size, 1]),
        },
      ]
    }),
    audios: tags(sounds, (title, notes, words) => {
      // sampleCount is taken from these samples, not from the file, so compression does not change
      // it.
      const samples = synthesize(notes)
      let file = encodeWav(samples, rate)
      const isCompressed = compressed.includes(title)
      if (isCompressed) {
        // One encoder serves all the files, so it is set up anew for each. At 64 kbit/s a second
        // takes about 8000 bytes.
        mp3.configure({ sampleRate: rate, channels: 1, bitrate: 64 })
        // The encoder gives a view of its own memory, which the next call overwrites.
        const parts = [mp3.encode([samples]).slice(), mp3.finalize().slice()]
        file = new Uint8Array(Buffer.concat(parts))
      }
      return [
        {
          title,
          words,
          type: 'AUDIO',
          material_url: store(file, isCompressed ? 'mp3' : 'wav'),
          json: JSON.stringify({ format: '', rate, sampleCount: samples.length }),
        },
      ]
    }),
  }
}
