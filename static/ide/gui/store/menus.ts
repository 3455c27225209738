/*
 * Keeps one open flag for each of four menus and gives out the actions and selectors that work on
 * them. A creator puts the menu's key into the payload, and the reducer sets just that flag in a
 * copy of the state. Opening one menu leaves the others as they are, so a caller that wants a
 * single open menu must close the rest itself.
 */
import type { UnknownAction } from '@reduxjs/toolkit'
import { action } from './action'

const start = { fileMenu: false, editMenu: false, linkMenu: false, languageMenu: false }
export type Menus = typeof start
type Menu = keyof Menus

const openMenu = action('scratch-gui/menus/OPEN_MENU', (menu: Menu) => ({ menu }))
const closeMenu = action('scratch-gui/menus/CLOSE_MENU', (menu: Menu) => ({ menu }))

export const openFileMenu = () => openMenu('fileMenu')
export const closeFileMenu = () => closeMenu('fileMenu')
export const openEditMenu = () => openMenu('editMenu')
export const closeEditMenu = () => closeMenu('editMenu')
export const openLinkMenu = () => openMenu('linkMenu')
export const closeLinkMenu = () => closeMenu('linkMenu')
export const openLanguageMenu = () => openMenu('languageMenu')
export const closeLanguageMenu = () => closeMenu('languageMenu')

interface WithMenus {
  scratchGui: { menus: Menus }
}
export const fileMenuOpen = (state: WithMenus) => state.scratchGui.menus.fileMenu
export const editMenuOpen = (state: WithMenus) => state.scratchGui.menus.editMenu
export const linkMenuOpen = (state: WithMenus) => state.scratchGui.menus.linkMenu
export const languageMenuOpen = (state: WithMenus) => state.scratchGui.menus.languageMenu

export function menus(state = start, action: UnknownAction): Menus {
  // `openEditMenu()` carries `{ menu: 'editMenu' }`, so `editMenu` turns true and the other three
  // flags are copied over.
  if (openMenu.match(action)) return { ...state, [action.payload.menu]: true }
  if (closeMenu.match(action)) return { ...state, [action.payload.menu]: false }
  return state
}
