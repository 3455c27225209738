/** A course that the school offers. Spelled so by the service. */
export interface SeriesPackage {
  id: number
  title: string
  desc?: string
  cover_url?: string
  age_range?: string
  periods?: number
  /** Price in fen. */
  original_value: number
  q_introduction_url?: string
  q_outline_url?: string
}
