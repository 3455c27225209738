/** Columns of a tab, and of each further step of the indentation. */
export const step = 4

/** Whether a program is indented with tabs, and stays so. */
export const usesTabs = (program: string) => /^\t/m.test(program)

/** The first step of a program that is indented by fewer columns. */
const narrowStep = /^( *)\S.*:\s*(?:#[^\n]*)?\n\1( {2,3})\S/m

/**
 * Pasted lines, indented as the program is: tabs and spaces look alike, and Python refuses both together.
 * @param before what the first line is pasted behind
 */
export function indentLike(program: string, pasted: string, before: string): string {
  // One that has both already may need them as they are.
  if (usesTabs(program) && /^ /m.test(program)) return pasted
  // Each step gets a tab: Python refuses one that stands below two spaces.
  const tabs = usesTabs(program) ? (narrowStep.exec(pasted)?.[2]?.length ?? step) : Infinity
  return pasted
    .split('\n')
    .map((line, index) => {
      const start = index ? '' : before
      if (start.trim()) return line
      const indent = /^[ \t\u00a0]*/.exec(line)![0]
      const width = columns(start + indent) - columns(start)
      return '\t'.repeat(width / tabs) + ' '.repeat(width % tabs) + line.slice(indent.length)
    })
    .join('\n')
}

function columns(indent: string): number {
  let column = 0
  for (const sign of indent) column += sign === '\t' ? step - (column % step) : 1
  return column
}
