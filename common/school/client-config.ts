/** What the school sets for all its clients. Spelled so by the service. */
export interface ClientConfig {
  /** The project that the IDE opens when nothing else is asked for. */
  default_project_url: string
  /** Which audio and video connection a class uses. */
  trtc_model: 'electron' | 'web'
}
