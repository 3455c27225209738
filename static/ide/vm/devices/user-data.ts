/** The student's name, which programs may read. */
export class UserData {
  #username = ''

  postData({ username }: { username?: string }): void {
    this.#username = username ?? ''
  }

  getUsername(): string {
    return this.#username
  }
}
