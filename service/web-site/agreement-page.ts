/*
 * Renders the shared agreement as one complete HTML string, with each heading and clause as a
 * paragraph in the order of the data.
 */
import { agreement, agreementTitle, draftNote, passages } from '#common/agreement'

const paragraph = (clause: string) =>
  `<p>${passages(clause)
    .map(({ text, bold }) => (bold ? `<b>${text}</b>` : text))
    .join('')}</p>`

/** The user agreement as a page of its own. */
export function agreementPage(): string {
  // Headings take the same path as clauses: marked with ** instead of getting an element of their
  // own.
  const clauses = agreement.flatMap(section => [`**${section.heading}**`, ...section.clauses])
  return `<!doctype html>
<html lang="zh-CN"><meta name="viewport" content="width=device-width"><title>${agreementTitle}</title>
<style>body{max-width:800px;margin:40px auto;padding:0 20px;font:16px/26px sans-serif}h1,h1+p{text-align:center}</style>
<h1>${agreementTitle}</h1><p>${draftNote}</p>
${clauses.map(paragraph).join('\n')}
</html>`
}
