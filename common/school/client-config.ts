/** What the school sets for all its clients. */
export interface ClientConfig {
  /** The project that the IDE opens when nothing else is asked for. */
  default_project_url: string
  /** Which audio and video connection a class uses. */
  trtc_model: 'electron' | 'web'
}
