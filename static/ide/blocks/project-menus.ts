import type { FieldArg, ProjectList } from '#common/blocks/row'
import type { MenuEntry } from './fields/menu'
import { messageText } from './messages'

/** What the menus list of the open project. Sprites leaves out the one being edited. */
export interface ProjectMenus {
  isStage(): boolean
  sounds(): readonly string[]
  costumes(): readonly string[]
  backdrops(): readonly string[]
  sprites(): readonly string[]
}

function itemsOf(list: ProjectList, project: ProjectMenus) {
  return (list === 'clones' ? project.sprites() : project[list]()).map((name): MenuEntry => [name, name])
}

/** The entries of a menu as it opens. It never is empty: a field needs something to show. */
export function menuEntries(field: FieldArg, project: ProjectMenus | undefined): MenuEntry[] {
  const fixed = (project ? field.options : (field.withoutProject ?? field.options)) ?? []
  const entries = fixed.map(({ text, value }): MenuEntry => [messageText(text), value])
  const nothing: MenuEntry[] = [['', '']]
  if (!field.list || !project) return entries.length ? entries : nothing
  const items = itemsOf(field.list, project)
  // The commands for other backdrops follow them, and make no sense without any.
  if (field.list === 'backdrops') return items.length ? [...items, ...entries] : nothing
  const all = field.list === 'clones' && project.isStage() ? items : [...entries, ...items]
  return all.length ? all : nothing
}
