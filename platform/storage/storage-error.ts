/** What may be told of a failure: the client library's own errors hold the credentials. */
export class StorageError extends Error {
  override readonly name: string
  readonly status: number

  constructor(error: unknown) {
    const { name = 'Error', message = '', status = 0 } = (error ?? {}) as Partial<StorageError>
    super(message)
    this.name = name
    this.status = status
  }
}
