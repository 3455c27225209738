import { checkBlocks } from './check-blocks'
import { checkDocument } from './check-document'
import type { ProjectDocument, StoredTarget } from './document'
import { convertOldProject, convertOldSprite, type OldProject, type OldTarget } from './old/convert'
import { Unpacking } from './unpacking'
import { unzipMembers } from './unzip'

/** What projects and sprites are loaded from: a file's bytes, or the document as text or as an object. */
export type ProjectInput = string | ArrayBuffer | ArrayBufferView | object

/** The members of an opened archive, by name. */
export interface Archive {
  file(name: string): Uint8Array<ArrayBuffer> | undefined
}

/** A document in the present form, with the assets that came along. */
export interface Parsed<Document> {
  document: Document
  archive?: Archive
  /** The form that it was stored in: older pictures have to be converted. */
  projectVersion: 2 | 3
}

/** An object becomes its JSON text, so that the caller may go on changing it. */
export function plainInput(input: ProjectInput): string | ArrayBuffer | ArrayBufferView {
  const isPlain = typeof input !== 'object' || input instanceof ArrayBuffer || ArrayBuffer.isView(input)
  return isPlain ? input : JSON.stringify(input)
}

/**
 * Opens and checks a project, and changes nothing.
 * @param maybeOld documents of the older form are welcome too
 */
export async function parseProject(input: ProjectInput, maybeOld = true): Promise<Parsed<ProjectDocument>> {
  const { document, archive } = await open(input, 'project.json')
  const parsed: Parsed<ProjectDocument> =
    checkDocument(document, false, maybeOld) === 3
      ? { document: document as ProjectDocument, archive, projectVersion: 3 }
      : { ...convertOldProject(document as OldProject, archive), projectVersion: 2 }
  refuseEndless(parsed.document.targets)
  return parsed
}

/** @param id of the new sprite */
export async function parseSprite(
  input: ProjectInput,
  id: string,
  maybeOld = true,
): Promise<Parsed<StoredTarget>> {
  const { document, archive } = await open(input, 'sprite.json')
  const parsed: Parsed<StoredTarget> =
    checkDocument(document, true, maybeOld) === 3
      ? { document: document as StoredTarget, archive, projectVersion: 3 }
      : { ...convertOldSprite(document as OldTarget, id, archive), projectVersion: 2 }
  refuseEndless([parsed.document])
  return parsed
}

function refuseEndless(targets: StoredTarget[]): void {
  for (const target of targets) {
    const problem = checkBlocks(target)
    if (problem) throw new Error(problem)
  }
}

interface Opened {
  document: unknown
  archive?: Archive
}

async function open(input: ProjectInput, documentName: string): Promise<Opened> {
  const plain = plainInput(input)
  if (typeof plain === 'string') return { document: JSON.parse(plain) }
  if (!(plain instanceof ArrayBuffer || ArrayBuffer.isView(plain))) {
    throw new Error('Input must be a Buffer or a string.')
  }
  const bytes = ArrayBuffer.isView(plain)
    ? new Uint8Array(plain.buffer, plain.byteOffset, plain.byteLength)
    : new Uint8Array(plain)
  const start = String.fromCharCode(...bytes.subarray(0, 3))
  if (start === 'Scr') throw new Error('Parser only supports Scratch 2.X and above')
  if (start.startsWith('PK')) return openArchive(bytes as Uint8Array<ArrayBuffer>, documentName)
  const isPacked = bytes[0] === 0x1f && bytes[1] === 0x8b
  const text = isPacked ? await new Unpacking().inflate(bytes as Uint8Array<ArrayBuffer>, 'gzip') : bytes
  return { document: readJson(text) }
}

/** In bytes. What it describes takes many times the room of its text. */
const longestDocument = 60_000_000

function readJson(bytes: Uint8Array): unknown {
  if (bytes.length > longestDocument) throw new Error('the project is too large')
  return JSON.parse(new TextDecoder().decode(bytes))
}

async function openArchive(bytes: Uint8Array<ArrayBuffer>, documentName: string): Promise<Opened> {
  const refusal = 'Failed to unzip and extract project.json, with error: '
  const members = await unzipMembers(bytes).catch(error => {
    throw new Error(refusal + JSON.stringify(error.message))
  })
  const path = [...members.keys()].find(name => {
    const parts = name.split('/')
    return parts.length <= 2 && parts.at(-1) === documentName
  })
  if (!path) throw new Error(`${refusal}missing project or sprite json`)
  const folder = path.slice(0, -documentName.length)
  const archive: Archive = { file: name => members.get(folder + name) }
  return { document: readJson(members.get(path)!), archive }
}
