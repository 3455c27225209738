import * as Blockly from 'blockly/core'
import * as coreEn from 'blockly/msg/en'
import * as coreZhCn from 'blockly/msg/zh-hans'
import { en } from './messages/en'
import { zhCn } from './messages/zh-cn'

type Table = Record<string, string>

const core = (texts: object) => texts as Table

/** Each is put together when it is first spoken: the library's texts alone take some time. */
const tables: Record<string, () => Table> = {
  en: () => ({ ...core(coreEn), ...en }),
  'zh-cn': () => ({ ...core(coreZhCn), ...zhCn }),
}

/** The texts of all locales; `Blockly.Msg` always holds those of the current one. */
export class Messages {
  readonly #tables: Record<string, Table> = {}
  readonly #added: Record<string, Table>
  currentLocale = 'zh-cn'

  constructor(added: Record<string, Table> = {}) {
    this.#added = added
    this.setLocale(this.currentLocale)
  }

  textsOf(locale: string): Table {
    this.#tables[locale] ??= { ...(tables[locale] ?? tables.en!)(), ...this.#added[locale] }
    return this.#tables[locale]
  }

  /** Blocks take their texts when they are made: whoever switches draws them anew. */
  readonly setLocale = (locale: string) => {
    this.currentLocale = locale
    Object.assign(Blockly.Msg, this.textsOf(locale))
  }

  /** The text with this id in the current locale, and the fallback where the locale has none. */
  readonly translate = (id: string, fallback = id): string => this.textsOf(this.currentLocale)[id] ?? fallback
}

/** Of something that is a message id or a literal text. */
export function messageText(idOrText: string): string {
  return Blockly.Msg[idOrText] ?? idOrText
}
