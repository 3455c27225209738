/*
 * Draws the icon of a rotation style as strokes in the colour of the surrounding text. The style
 * picks one of three drawings, and the frame around it is common to all.
 */
import type { ReactNode } from 'react'
import type { RotationStyle } from '#ide/vm/drawable-target'

/**
 * The `Record` type makes the compiler ask for a drawing when a style is added. Coordinates belong
 * to the 24 by 24 view box below.
 */
const drawings: Record<RotationStyle, ReactNode> = {
  'all around': <path d="M19.500 12a7.500 7.500 0 1 1-2.600-5.700M19.500 3.500v4.500H15" />,
  'left-right': <path d="M12 4v16M8.500 8 4.500 12l4 4M15.500 8l4 4-4 4" />,
  "don't rotate": (
    <>
      <circle cx="12" cy="12" r="7.500" />
      <path d="m6.800 6.800 10.400 10.400" />
    </>
  ),
}

export function RotationStyleIcon({ style }: { style: RotationStyle }) {
  return (
    <svg
      aria-hidden
      width="24"
      height="24"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {drawings[style]}
    </svg>
  )
}
