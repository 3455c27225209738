/*
 * Answers what a class page needs before a class: the client configuration, the list of students
 * kept off native audio and video, and the logins for two messaging and media systems.
 * Configuration and list come from a stored table, while tokens are signed anew for each request
 * under a name made from the student's id.
 */
import type { AgoraLogin, ClassLogin } from '#common/school/class-login'
import type { ClientConfig } from '#common/school/client-config'
import type { Area } from '../core/service'

interface ClassEntryTables {
  client_config: ClientConfig
  /** Students whose computers fail with the desktop's own audio and video. */
  disabled: number[]
}

declare module '../core/control' {
  interface AreaControls {
    classEntry: ClassEntryTables
  }
}

/** What a class page asks for before it opens a class. */
export const classEntry: Area = {
  name: 'class-entry',
  register({ app, store, control, signatures, student }) {
    const tables = store.table<ClassEntryTables>('class-entry', () => ({
      client_config: { default_project_url: '', trtc_model: 'web' },
      disabled: [],
    }))
    // The control gets the very object that the routes read, so a changed setting shows in the
    // next answer.
    control.areas.classEntry = tables

    app.get('/scratch-server/student/client_config', async request => {
      student(request)
      return { client_config: tables.client_config }
    })
    app.get('/client-config/trtc_native_disable_list.json', async () => tables.disabled)
    app.post('/scratch-server/student/login_tim', async (request): Promise<ClassLogin> => {
      // The id sent to the client and the name that is signed must be the same text, such as u-7
      // for student 7.
      const person = `u-${student(request)}`
      return {
        qim_id: person,
        qim_token: signatures.sign('messaging', person),
        tim_appid: '1',
        tim_account_type: '1',
        rtc_token: signatures.sign('media', person),
        rtc_priv_map: '255',
        webrtc_appid: '1',
        webrtc_account_type: '1',
      }
    })
    app.post<{ Body: { class_id?: number } }>(
      '/scratch-server/student/login_agora',
      async (request): Promise<AgoraLogin> => {
        const id = student(request)
        // Student 7 in class 12 gets tokens for u-7, one for the separate name u-s-7, and the
        // channel class-12.
        return {
          app_id: '1',
          rtc_token: signatures.sign('media', `u-${id}`),
          rtc_share_token: signatures.sign('media', `u-s-${id}`),
          rtm_token: signatures.sign('messaging', `u-${id}`),
          channel_name: `class-${request.body.class_id}`,
        }
      },
    )
  },
}
