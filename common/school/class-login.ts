/** Logins of a class. Spelled so by the service. */

/** What lets a student into the messages, the sound and the picture of a class. */
export interface ClassLogin {
  /** "u-" and the student's id, for messages as well as for sound and picture. */
  qim_id: string
  qim_token: string
  tim_appid: string
  tim_account_type: string
  rtc_token: string
  rtc_priv_map: string
  webrtc_appid: string
  webrtc_account_type: string
}

/** The same for the second live classroom. */
export interface AgoraLogin {
  app_id: string
  rtc_token: string
  /** For a screen that is shared under a name of its own. */
  rtc_share_token: string
  rtm_token: string
  /** Of the messages as well as of sound and picture. */
  channel_name: string
}
