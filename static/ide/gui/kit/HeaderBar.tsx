/*
 * Lays out a dialog's header bar from small parts without state, which the caller nests: the bar
 * outside, its three areas within, and titles, pictures or buttons inside those. Each part only
 * turns its props into class names of the shared style sheet.
 */
import type { ReactNode } from 'react'
import styles from './HeaderBar.module.css'
import { Icon as Picture } from './Icon'

interface Part {
  className?: string
  children?: ReactNode
}

/** The parts of a header bar for larger dialogs: left, middle, right, and what stands in them. */
export function Header({ className = '', children }: Part) {
  return <header className={`${styles.header} ${className}`}>{children}</header>
}

/**
 * Shares the `side` class with `Right`, and may be left empty, as `AlertDialog` does.
 */
export function Left({ large, children }: Part & { large?: boolean }) {
  return <div className={`${styles.side} ${large ? styles.large : ''}`}>{children}</div>
}

export function Body({ large, children }: Part & { large?: boolean }) {
  return <div className={`${styles.body} ${large ? styles.large : ''}`}>{children}</div>
}

export function Right({ large, children }: Part & { large?: boolean }) {
  return <div className={`${styles.side} ${styles.right} ${large ? styles.large : ''}`}>{children}</div>
}

export function Title({ className = '', children }: Part) {
  return <h2 className={`${styles.title} ${className}`}>{children}</h2>
}

/**
 * A picture from an address, unlike the drawn one imported as `Picture`. The empty `alt` makes
 * screen readers pass over it.
 */
export function Icon({ src }: { src: string }) {
  return <img className={styles.icon} src={src} alt="" draggable={false} />
}

export function Button({
  className = '',
  close,
  onClick,
  children,
}: Part & { close?: boolean; onClick?(): void }) {
  // The cross comes after the children and is hidden from screen readers, so a spoken name has to
  // come from the children.
  return (
    <button
      type="button"
      className={`${styles.button} ${close ? styles.close : ''} ${className}`}
      onClick={onClick}
    >
      {children}
      {close && <Picture name="close" size={18} />}
    </button>
  )
}
