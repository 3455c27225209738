/**
 * Records that several areas fill. The area that sends one names it here, from its own folder, with the part of its
 * own record that the others' fields depend on.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface SharedRecords {}

type Fields<Kind extends keyof SharedRecords> = (own: SharedRecords[Kind]) => object | undefined

/** Lets areas put fields of their own into each other's records, without a look at the other's tables. */
export class RecordFields {
  readonly #fields: { [Kind in keyof SharedRecords]?: Fields<Kind>[] } = {}

  add<Kind extends keyof SharedRecords>(kind: Kind, fields: Fields<Kind>): void {
    const known: Fields<Kind>[] = (this.#fields[kind] ??= [])
    known.push(fields)
  }

  /** What the other areas say about this record. */
  of<Kind extends keyof SharedRecords>(kind: Kind, own: SharedRecords[Kind]): object {
    return Object.assign({}, ...(this.#fields[kind] ?? []).map(fields => fields(own)))
  }
}
