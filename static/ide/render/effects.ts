/**
 * The graphic effects, on the processor. The shaders in `shaders.ts` do the same by the same formulas,
 * in the same order: first the point in the texture moves, then its colour changes.
 */
export const effectNames = ['mosaic', 'pixelate', 'whirl', 'fisheye', 'color', 'brightness', 'ghost'] as const
export type EffectName = (typeof effectNames)[number]
export type EffectValues = Record<EffectName, number>

const bits = Object.fromEntries(effectNames.map((name, index) => [name, 1 << index])) as EffectValues

export const allEffects = (1 << effectNames.length) - 1
export const pointEffects = bits.mosaic | bits.pixelate | bits.whirl | bits.fisheye
export const colorEffects = bits.color | bits.brightness
export const ghostEffect = bits.ghost

/** The enabled effects of a set of bits, by name. */
export const effectsIn = (set: number): EffectName[] => effectNames.filter(name => set & bits[name])

const clamp = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)

/** From the value that blocks give to the number that the formulas take. */
const amounts: Record<EffectName, (value: number) => number> = {
  /** Copies each way. */
  mosaic: value => clamp(Math.round((Math.abs(value) + 10) / 10), 1, 512),
  /** Side of a block in stage units. */
  pixelate: value => Math.abs(value) / 10,
  /** Radians at the middle. */
  whirl: value => (value * Math.PI) / 180,
  /** Power of the distance from the middle. */
  fisheye: value => Math.max(0, 1 + value / 100),
  /** Part of a full turn of the hue. */
  color: value => value / 200,
  brightness: value => clamp(value / 100, -1, 1),
  /** Opacity that is left. */
  ghost: value => clamp(1 - value / 100, 0, 1),
}

export class Effects {
  /** One bit for each effect that is switched on. */
  enabled = 0
  readonly amount = Object.fromEntries(
    effectNames.map(name => [name, amounts[name](0)]),
  ) as unknown as EffectValues

  /** Gives the bit of the effect when its amount changed, else 0. */
  set(name: EffectName, value: number): number {
    const amount = amounts[name](value)
    const enabled = value ? this.enabled | bits[name] : this.enabled & ~bits[name]
    if (amount === this.amount[name] && enabled === this.enabled) return 0
    this.amount[name] = amount
    this.enabled = enabled
    return bits[name]
  }

  get movesPoints(): boolean {
    return (this.enabled & pointEffects) !== 0
  }
}

/** Where `movePoint` leaves its result: a point test must not make objects. */
export const moved = { u: 0, v: 0 }

/** Carries a point of the drawn picture to the texture point that shows there. Both run from 0 to 1. */
export function movePoint(
  { enabled, amount }: Effects,
  width: number,
  height: number,
  u: number,
  v: number,
): void {
  if (enabled & bits.mosaic) {
    u = (u * amount.mosaic) % 1
    v = (v * amount.mosaic) % 1
  }
  if (enabled & bits.pixelate) {
    const across = amount.pixelate / width
    const down = amount.pixelate / height
    u = (Math.floor(u / across) + 0.5) * across
    v = (Math.floor(v / down) + 0.5) * down
  }
  if (enabled & (bits.whirl | bits.fisheye)) {
    // 1 is the ellipse that touches the picture's edges.
    let x = 2 * u - 1
    let y = 2 * v - 1
    const distance = Math.hypot(x, y)
    if (distance > 0 && distance < 1) {
      if (enabled & bits.whirl) {
        const angle = amount.whirl * (1 - distance) ** 2
        const sine = Math.sin(angle)
        const cosine = Math.cos(angle)
        const turned = cosine * x - sine * y
        y = sine * x + cosine * y
        x = turned
      }
      if (enabled & bits.fisheye) {
        const factor = distance ** (amount.fisheye - 1)
        x *= factor
        y *= factor
      }
      u = (x + 1) / 2
      v = (y + 1) / 2
    }
  }
  moved.u = u
  moved.v = v
}

function turnHue(color: Uint8ClampedArray, turn: number): void {
  const [red, green, blue] = color as unknown as [number, number, number]
  const high = Math.max(red, green, blue)
  const low = Math.min(red, green, blue)
  const range = high - low
  if (!range) return
  const hue =
    high === red
      ? (green - blue) / range
      : high === green
        ? 2 + (blue - red) / range
        : 4 + (red - green) / range
  for (let channel = 0; channel < 3; channel++) {
    const place = (((hue + 6 * turn + [0, 4, 2][channel]!) % 6) + 6) % 6
    color[channel] = low + range * clamp(Math.abs(place - 3) - 1, 0, 1)
  }
}

/** Changes a straight RGBA colour in place. */
export function changeColor({ enabled, amount }: Effects, color: Uint8ClampedArray): void {
  if (enabled & bits.color) turnHue(color, amount.color)
  if (enabled & bits.brightness)
    for (let channel = 0; channel < 3; channel++) color[channel]! += 255 * amount.brightness
  if (enabled & bits.ghost) color[3]! *= amount.ghost
}
