import * as Blockly from 'blockly/core'
import * as coreEn from 'blockly/msg/en'
import * as coreZhCn from 'blockly/msg/zh-hans'
import { en } from './messages/en'
import { zhCn } from './messages/zh-cn'

type Table = Record<string, string>

const core = (texts: object) => texts as Table

/** The texts of all locales; `Blockly.Msg` always holds those of the current one. */
export class Messages {
  readonly locales: Record<string, Table> = {
    en: { ...core(coreEn), ...en },
    'zh-cn': { ...core(coreEn), ...core(coreZhCn), ...zhCn },
  }
  currentLocale = 'zh-cn'

  constructor(added: Record<string, Table> = {}) {
    for (const [locale, texts] of Object.entries(added))
      this.locales[locale] = { ...(this.locales[locale] ?? this.locales.en), ...texts }
    this.setLocale(this.currentLocale)
  }

  /** Blocks take their texts when they are made: whoever switches draws them anew. */
  readonly setLocale = (locale: string) => {
    this.currentLocale = locale
    Object.assign(Blockly.Msg, this.locales[locale] ?? this.locales.en)
  }

  /** The text with this id in the current locale, and the fallback where the locale has none. */
  readonly translate = (id: string, fallback = id): string =>
    this.locales[this.currentLocale]?.[id] ?? fallback
}

/** Of something that is a message id or a literal text. */
export function messageText(idOrText: string): string {
  return Blockly.Msg[idOrText] ?? idOrText
}
