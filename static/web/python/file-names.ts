import { isFileName } from '#common/file-name'

const longest = 30
const written = /^[\w\u4e00-\u9fa5\uf900-\ufa2d]+$/

/** What is wrong with a name that the student has typed, or nothing. Only a new entry may have dots. */
export function nameProblem(name: string, dots: boolean): string | undefined {
  if (name.length > longest) return '名称不能超过30个字符'
  if (!written.test(dots ? name.replaceAll('.', '_') : name)) return '不能包含特殊字符，只能输入中英文数字'
  if (!isFileName(name)) return '电脑不能用这个名称，请换一个'
}

/** The name on disk of a new entry. */
export function newName(typed: string, kind: 'file' | 'folder'): string {
  if (kind === 'folder') return typed.replace(/\.py$/, '')
  // A number behind a dot is no ending.
  return /\.[a-z]\w*$/i.test(typed) ? typed : `${typed}.py`
}

/** A name in front of its ending, and the ending with its dot. */
export function splitName(name: string): [stem: string, ending: string] {
  const dot = name.lastIndexOf('.')
  return dot < 0 ? [name, ''] : [name.slice(0, dot), name.slice(dot)]
}
