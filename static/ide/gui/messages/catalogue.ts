import type { Catalogue } from '../store/locales'
import { chinese } from './zh-cn'

/** English needs no entries: it is the default wording in the components. */
export const catalogue: Catalogue = { 'zh-cn': chinese, en: {} }
