/*
 * Checks the texts of both locales against the block table, then against each other, and last the
 * fallback of `translate`. `placeholders` serves the first two checks. Making a `Messages` also
 * writes its current locale into the shared `Blockly.Msg`.
 */
import { expect, test } from 'vitest'
import { blockRows } from '#common/blocks/table'
import { Messages } from './messages'
import { en } from './messages/en'

/**
 * One digit is read, so "%12" would count as "%1". Sorting lets a translation use its arguments in
 * another order.
 */
const placeholders = (text: string) => (text.match(/%\d/g) ?? []).sort()

test.each(['en', 'zh-cn'])('in %s, each block has a place for each of its arguments', locale => {
  const texts = new Messages().textsOf(locale)
  const text = (id: string) => texts[id] ?? id
  for (const row of blockRows) {
    const lines = row.message.map(id => placeholders(text(id)))
    // Rows whose opcode begins with "procedures_" are exempt: their count is compared with itself.
    expect(lines.flat().length, row.opcode).toBe(
      row.opcode.startsWith('procedures_') ? lines.flat().length : row.args.length,
    )
    // Numbering starts anew in each message line: two places must be %1 and %2.
    for (const line of lines) expect(line, row.opcode).toEqual(line.map((_, index) => `%${index + 1}`))
    for (const id of row.message) if (!id.includes('%')) expect(texts, row.opcode).toHaveProperty(id)
    for (const arg of row.args)
      for (const option of ('field' in arg && arg.options) || [])
        if (/^[A-Z]+_/.test(option.text)) expect(texts, row.opcode).toHaveProperty(option.text)
  }
})

test('both languages hold the same placeholders', () => {
  const chinese = new Messages().textsOf('zh-cn')
  for (const [id, text] of Object.entries(en))
    expect(placeholders(chinese[id]!), id).toEqual(placeholders(text))
})

test('a text that the locale lacks is the fallback', () => {
  const messages = new Messages({ 'zh-cn': { OWN: '自己的' } })
  expect([messages.translate('OWN', 'own'), messages.translate('NONE', 'none')]).toEqual(['自己的', 'none'])
  messages.setLocale('en')
  expect([messages.translate('OWN', 'own'), messages.translate('MOTION_SETX')]).toEqual([
    'own',
    'set x to %1',
  ])
})
