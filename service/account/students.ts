/*
 * Keeps the student records in one table of the store and looks them up by id, mobile number or
 * password. Changes to a known student go through one private method that alters the record in
 * place and then reports the table as changed. Records leave the class as copies without the
 * password hash.
 */
import { randomInt } from 'node:crypto'
import type { Student as SchoolStudent } from '#common/school/student'
import { firstStudent } from '../core/first-student'
import type { Store } from '../core/store'
import { hashPassword, isPassword } from './password'

/** A student as the clients see one. They send the whole record back when they change a field. */
export type Student = Required<Omit<SchoolStudent, 'fixture'>>

interface StoredStudent extends Student {
  passwordHash: string
}

export type NewStudent = Partial<Omit<Student, 'id'>> & { mobile: string; password: string }

const table = 'students'
const editable = ['name', 'nickname', 'avatar_url', 'bio', 'birthday', 'has_guided'] as const

export class Students {
  readonly #records: StoredStudent[]

  constructor(readonly store: Store) {
    this.#records = store.table<{ list: StoredStudent[] }>(table, () => ({ list: [] })).list
  }

  get first(): Student | undefined {
    return this.#records[0] && shown(this.#records[0])
  }

  add({ password, ...fields }: NewStudent): Student {
    // Ids follow the number of records: with two stored, the next is firstStudent + 2. They stay
    // unique because nothing here removes a record.
    const id = firstStudent + this.#records.length
    // The given fields come after the blanks and replace them. The password was taken out of them,
    // so its plain text is not stored.
    const student: StoredStudent = {
      id,
      name: '',
      nickname: '',
      avatar_url: '',
      bio: '',
      birthday: '',
      has_guided: false,
      update_default_passwd: 0,
      ...fields,
      passwordHash: hashPassword(password),
    }
    this.#records.push(student)
    this.store.changed(table)
    return shown(student)
  }

  get(id: number): Student | undefined {
    const student = this.#records.find(record => record.id === id)
    return student && shown(student)
  }

  byMobile(mobile: string): Student | undefined {
    const student = this.#records.find(record => record.mobile === mobile)
    return student && shown(student)
  }

  /** Students sign in with their mobile number or their nickname. Siblings may share that, and the password, too. */
  byPassword(account: string, password: string): Student[] {
    // An empty account matches nobody, though new students start with an empty nickname. The slow
    // hash is computed last, only for records whose name fits.
    return this.#records
      .filter(
        ({ mobile, nickname, passwordHash }) =>
          account && [mobile, nickname].includes(account) && isPassword(password, passwordHash),
      )
      .map(shown)
  }

  setPassword(id: number, password: string): void {
    this.#change(id, { passwordHash: hashPassword(password), update_default_passwd: 0 })
  }

  setMobile(id: number, mobile: string): void {
    this.#change(id, { mobile })
  }

  /** Takes over what students may change themselves and leaves the rest of the record alone. */
  edit(id: number, fields: Partial<Student>): Student {
    // Fields left undefined are dropped, as Object.assign would otherwise overwrite stored values
    // with undefined.
    const changes: Partial<Student> = Object.fromEntries(
      editable.filter(name => fields[name] !== undefined).map(name => [name, fields[name]]),
    )
    const reminders = Number(fields.update_default_passwd)
    // The reminder only ever counts down.
    const now = this.get(id)?.update_default_passwd ?? 0
    // With 3 stored, 2 is taken, while 3, 5 and -1 are ignored. A missing value becomes NaN, which
    // fails both comparisons.
    if (reminders >= 0 && reminders < now) changes.update_default_passwd = reminders
    return this.#change(id, changes)
  }

  #change(id: number, changes: Partial<StoredStudent>): Student {
    // The id must belong to a record: for an unknown one Object.assign throws before the store is
    // told.
    const student = Object.assign(this.#records.find(record => record.id === id)!, changes)
    this.store.changed(table)
    return shown(student)
  }
}

function shown({ passwordHash: _, ...student }: StoredStudent): Student {
  return student
}

export function randomDigits(count: number): string {
  // Digits are drawn one by one and joined as text, so leading zeros stay, as in 004217.
  return Array.from({ length: count }, () => randomInt(10)).join('')
}
