import type { FastifyRequest } from 'fastify'

/** A refusal with its HTTP status and the text that the client shows to the student. */
export class ServiceError extends Error {
  readonly body: Record<string, unknown>

  constructor(
    readonly status: number,
    text: string,
    fields: Record<string, unknown> = {},
  ) {
    super(text)
    this.body = { error: text, message: text, ...fields }
  }
}

/** The newer endpoints wrap their answer; the older ones send named fields at the top of the body. */
export function ok<Data>(data: Data): { code: 0; data: Data } {
  return { code: 0, data }
}

/** A refusal of the newer endpoints: HTTP 200 with a `code`. */
export function refusal(code: number, text: string): ServiceError {
  return new ServiceError(200, text, { code })
}

/** The record with whole addresses in place of the service's own paths, since the clients live elsewhere. */
export function withOrigin<Value>(request: FastifyRequest, record: Value): Value {
  const whole = (_: string, value: unknown) =>
    typeof value === 'string' && value.startsWith('/') ? `http://${request.headers.host}${value}` : value
  return JSON.parse(JSON.stringify(record), whole) as Value
}
