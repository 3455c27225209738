/** What becomes of a word at the beginning of a line when Tab follows it. The student replaces what stands in brackets. */
const wholes: Record<string, string> = {
  if: 'if [True]:\n\t[pass]',
  for: 'for [i] in range([10]):\n\t[pass]',
  while: 'while [True]:\n\t[break]',
  def: 'def [work]():\n\t[pass]',
  class: 'class [Cat]:\n\tdef __init__(self):\n\t\t[pass]',
  try: 'try:\n\t[pass]\nexcept [ValueError]:\n\t[pass]',
}

/** As the code editor wants them. */
export const snippets = Object.entries(wholes).map(([tabTrigger, whole]) => {
  let place = 0
  const content = whole.replace(/\[(.+?)\]/g, (_, text) => `\${${++place}:${text}}`)
  return { tabTrigger, content, guard: '^\\s*' }
})
