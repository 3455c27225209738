import * as Blockly from 'blockly/core'

/** What a block of the student's own looks like. The attributes of its mutation are spelled so in project files. */
export interface Signature {
  /** The block's words, with "%s" for each number or text and "%b" for each boolean. */
  code: string
  argumentIds: string[]
  names: string[]
  defaults: string[]
  /** Runs without screen refresh. */
  warp: boolean
}

export type Part = { label: string } | { type: 's' | 'b'; index: number }

/** One damaged block must not keep its sprite from loading: an unreadable list counts as empty. */
function readList(mutation: Element, name: string): string[] {
  try {
    const list: unknown = JSON.parse(mutation.getAttribute(name) ?? '[]')
    return Array.isArray(list) ? list.map(String) : []
  } catch {
    return []
  }
}

export function readSignature(mutation: Element): Signature {
  return {
    code: mutation.getAttribute('proccode') ?? '',
    argumentIds: readList(mutation, 'argumentids'),
    names: readList(mutation, 'argumentnames'),
    defaults: readList(mutation, 'argumentdefaults'),
    warp: mutation.getAttribute('warp') === 'true',
  }
}

export function writeSignature({ code, argumentIds, names, defaults, warp }: Signature): Element {
  const mutation = Blockly.utils.xml.createElement('mutation')
  mutation.setAttribute('proccode', code)
  mutation.setAttribute('argumentids', JSON.stringify(argumentIds))
  mutation.setAttribute('argumentnames', JSON.stringify(names))
  mutation.setAttribute('argumentdefaults', JSON.stringify(defaults))
  mutation.setAttribute('warp', String(warp))
  return mutation
}

/** The words and arguments in order: "jump %s high" is a label, an argument and a label. A "\%" is a plain "%". */
export function partsOf(code: string): Part[] {
  let index = 0
  return code.split(/(?<!\\)(%[nbs])/).flatMap((text, place): Part[] => {
    if (place % 2) return [{ type: text === '%b' ? 'b' : 's', index: index++ }]
    const label = text.replaceAll('\\%', '%').trim()
    return label ? [{ label }] : []
  })
}

/** The other way round, for a signature that is being edited. */
export function codeOf(parts: Part[]): string {
  return parts
    .map(part => ('label' in part ? part.label.trim().replaceAll('%', '\\%') : `%${part.type}`))
    .filter(Boolean)
    .join(' ')
}

/** A script knows the arguments by their names, so of equal ones the later get a number. */
export function distinct(names: readonly string[]): string[] {
  const taken = new Set(names)
  return names.map((name, index) => {
    if (names.indexOf(name) === index) return name
    let number = 2
    while (taken.has(name + number)) number++
    taken.add(name + number)
    return name + number
  })
}

/** A program knows the blocks by their codes, so of equal ones the later gets a number behind its first word. */
export function freeCode(wanted: string, taken: readonly string[]): string {
  const parts = partsOf(wanted)
  let word = parts.find(part => 'label' in part)
  if (!word) parts.push((word = { label: '' }))
  const { label } = word
  let code = wanted
  for (let number = 2; taken.includes(code); number++) {
    word.label = label + number
    code = codeOf(parts)
  }
  return code
}
