/** What a student has bought. Spelled so by the service. */

/** A lesson in the list of a bought series. */
export interface SeriesLesson {
  course_id: number
  course_title: string
  book_time?: string | null
  order_num: number | string
}

export interface BoughtSeries {
  id: number
  series_id: number
  series_title: string
  title: string
  start_time?: string | null
  end?: string | null
  nav_url?: string
  order_num: number
  q_not_show?: boolean
  q_cover_url?: string
  course: SeriesLesson[]
}
