/*
 * Compiles small sketches with the real compiler to check which files they may read; without the
 * board's core the cases are skipped.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { Compiler, hasCompiler } from './compiler'

/**
 * The space in the name also puts the handling of escaped paths to the test.
 */
const folder = mkdtempSync(join(tmpdir(), 'tavomi compiler-'))
/**
 * Lies beside the job folders, where "../secret.h" leads.
 */
const secret = join(folder, 'secret.h')
writeFileSync(secret, 'int secret = 7;')
afterAll(() => rmSync(folder, { recursive: true }))

const sketch = (line: string) => `#include <Arduino.h>\n${line}\nvoid setup() {}\nvoid loop() {}`

test.runIf(hasCompiler()).each([
  ['the board’s libraries', '#include <avr/pgmspace.h>', true],
  ['a file of this computer', `#include "${secret}"`, false],
  ['one by a way round', '#include "../secret.h"', false],
  ['without end', '#include "/dev/zero"', false],
  ['one through the assembler', `asm(".inc" "bin \\"${secret}\\"");`, false],
])('a sketch that reads %s', { timeout: 60_000 }, async (_name, line, isAllowed) => {
  const program = new Compiler(folder).compile(sketch(line))
  // Each record of an Intel HEX text starts with a colon.
  if (isAllowed) expect(await program).toMatch(/^:/)
  else await expect(program).rejects.toThrow()
})
