/** Columns of a tab, and of each further step of the indentation. */
export const step = 4

/** Whether a program is indented with tabs, and stays so. */
export const usesTabs = (program: string) => /^\t/m.test(program)

/**
 * Pasted lines as they are indented in a program that has spaces: the tabs of other programs would look alike, and
 * Python refuses both together.
 * @param before what the first line is pasted behind
 */
export function indentWithSpaces(pasted: string, before: string): string {
  return pasted
    .split('\n')
    .map((line, index) => {
      const start = index ? '' : before
      if (start.trim()) return line
      const indent = /^[ \t\u00a0]*/.exec(line)![0]
      let column = start.length
      for (const sign of indent) column += sign === '\t' ? step - (column % step) : 1
      return ' '.repeat(column - start.length) + line.slice(indent.length)
    })
    .join('\n')
}
