import type { BlockPackage, Operations } from '../block-package'
import { type Code, compiled } from '../engine/code'

/** Calls the custom block of the same target. An argument that is missing is an empty text, or false. */
const procedures_call = compiled((code, block) => {
  const procCode = String(block.mutation?.proccode)
  const ids = code.blocks.getProcedureParamNamesAndIds(procCode)?.[1]
  if (!ids) return
  const kinds = procCode.match(/%[bns]/g) ?? []
  const readers = ids.map((id, index) => code.input(block, id, kinds[index] === '%b' ? false : ''))
  const next = code.here + 1
  // Looked up at the first call, since the definition may call itself.
  let definition: Code | null | undefined
  code.step(frame => {
    definition ??= code.procedure(procCode)
    if (!definition) return
    const parameters = readers.map(read => read(frame))
    frame.place = next
    return frame.thread.call(frame, definition, parameters, block.id)
  })
})

const argument = (outside: unknown) =>
  compiled((code, block) => {
    const place = code.parameter(String(block.fields.VALUE?.value))
    return frame => frame.parameters[place] ?? outside
  })

export class ProcedureBlocks implements BlockPackage {
  getPrimitives() {
    return {
      procedures_call,
      argument_reporter_string_number: argument(0),
      argument_reporter_boolean: argument(false),
    } satisfies Operations
  }
}
