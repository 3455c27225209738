import type { FieldArg, Option } from '#common/blocks/row'
import type { MenuEntry } from './fields/menu'
import { messageText } from './messages'

/** What the menus list of the open project. */
export interface ProjectMenus {
  /** The stage is being edited. */
  isStage(): boolean
  sounds(): readonly string[]
  costumes(): readonly string[]
  backdrops(): readonly string[]
  /** All but the one being edited. */
  sprites(): readonly string[]
}

export function optionEntries(options: readonly Option[] = []): MenuEntry[] {
  return options.map(({ text, value }) => [messageText(text), value])
}

/** The entries of a menu as it opens. It never is empty: a field needs something to show. */
export function menuEntries(field: FieldArg, project: ProjectMenus | undefined): MenuEntry[] {
  const { options = [], withoutProject = options, list } = field
  const target = project?.isStage() ? 'stage' : 'sprite'
  const offered = (project ? options : withoutProject).filter(({ on = target }) => on === target)
  const fixed = optionEntries(offered)
  const items = (list && project ? project[list]() : []).map((name): MenuEntry => [name, name])
  // The commands for other backdrops follow them, and make no sense without any.
  if (list === 'backdrops' && project) return items.length ? [...items, ...fixed] : [['', '']]
  return fixed.length || items.length ? [...fixed, ...items] : [['', '']]
}
