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
