/*
 * Draws small pictures as inline SVG, without state: the same props give the same picture. Most
 * shapes take `currentColor` and so follow the text colour around them. Attributes written after
 * the spread of `line` override it, so their order matters. All are `aria-hidden`, so a control
 * that shows one needs a name of its own.
 */
import type { StageSizeMode } from '../store/stage-dimensions'

const line = { fill: 'none', stroke: 'currentColor', strokeWidth: 2, strokeLinecap: 'round' } as const

export function GreenFlag() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="24" height="24">
      <path d="M6 3v18" {...line} strokeWidth="2.4" />
      <path d="M7 4.500c4-2 6.500 1.500 11.500-.2v8.700c-5 1.700-7.500-1.800-11.500.2z" fill="currentColor" />
    </svg>
  )
}

export function StopSign() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="24" height="24">
      <rect x="6" y="6" width="12" height="12" rx="2.5" fill="currentColor" />
    </svg>
  )
}

export function FullScreenIcon({ isFullScreen }: { isFullScreen: boolean }) {
  // The elbows tell the two apart: `M9 4v5H4` bends at (9, 9), towards the middle, and `M4 9V4h5`
  // bends at (4, 4), outwards.
  const corners = isFullScreen
    ? 'M9 4v5H4M15 4v5h5M9 20v-5H4M15 20v-5h5'
    : 'M4 9V4h5M20 9V4h-5M4 15v5h5M20 15v5h-5'
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="22" height="22">
      <path d={corners} {...line} strokeLinejoin="round" />
    </svg>
  )
}

/**
 * When on, the square is filled with the text colour, so the lines turn white; in `currentColor`
 * they would vanish in it.
 */
export function GridIcon({ isOn }: { isOn: boolean }) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="22" height="22">
      <rect x="4" y="4" width="16" height="16" rx="2.500" {...line} fill={isOn ? 'currentColor' : 'none'} />
      <path
        d="M9.300 4v16M14.700 4v16M4 9.300h16M4 14.700h16"
        {...line}
        stroke={isOn ? '#fff' : 'currentColor'}
        strokeWidth="1.400"
      />
    </svg>
  )
}

/**
 * Each frame is centred in the 24-unit box, as 3.5 + 17 / 2 = 12. The `Record` makes a mode
 * without a frame a type error.
 */
const frames: Record<StageSizeMode, { x: number; y: number; width: number; height: number }> = {
  landscape_4_3: { x: 3.5, y: 5.5, width: 17, height: 13 },
  landscape_16_9: { x: 2.5, y: 6.5, width: 19, height: 11 },
  portrait: { x: 6.5, y: 3.5, width: 11, height: 17 },
}

/** A small picture of the stage in this mode. */
export function StageSizeIcon({ mode }: { mode: StageSizeMode }) {
  const frame = frames[mode]
  // For landscape_4_3 this is 18.5, so the hills stand at 16.5. They are 9 wide in every mode; in
  // portrait they run from 8.5 to 17.5, just to the frame's right edge.
  const ground = frame.y + frame.height
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="22" height="22">
      <rect {...frame} rx="2" {...line} />
      <path d={`M${frame.x + 2} ${ground - 2}l3.200-4 2.300 2.500 1.500-1.500 2 3z`} fill="currentColor" />
    </svg>
  )
}

export function LockFlag() {
  return (
    <svg aria-hidden viewBox="0 0 12 12" width="12" height="12">
      <circle cx="6" cy="6" r="6" fill="var(--ide-yellow)" />
      <path d="M4.300 5.500V4.300a1.700 1.700 0 0 1 3.400 0v1.200" fill="none" stroke="var(--ide-ink)" />
      <rect x="3.500" y="5.300" width="5" height="3.700" rx="0.800" fill="var(--ide-ink)" />
    </svg>
  )
}

export function Microphone() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="24" height="24">
      <rect x="8.500" y="2.500" width="7" height="12" rx="3.500" fill="currentColor" />
      <path d="M5 11.500a7 7 0 0 0 14 0M12 18.500v3" {...line} />
    </svg>
  )
}

export function RestartArrow() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="24" height="24">
      <path d="M5 12a7 7 0 1 0 2.300-5.200M7.500 2.800v4.200h4.200" {...line} strokeLinejoin="round" />
    </svg>
  )
}

export function CheckMark() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="24" height="24">
      <path d="M5 12.500l4.800 4.800L19.500 7" {...line} strokeWidth="2.800" strokeLinejoin="round" />
    </svg>
  )
}

/**
 * The faint ring is whole and the strong arc covers its upper right quarter. Both have their
 * centre at (12, 12), so turning the picture about its middle moves only the arc.
 */
export function BusyRing() {
  return (
    <svg aria-hidden viewBox="0 0 24 24" width="24" height="24">
      <circle cx="12" cy="12" r="9" {...line} opacity="0.250" />
      <path d="M12 3a9 9 0 0 1 9 9" {...line} />
    </svg>
  )
}
