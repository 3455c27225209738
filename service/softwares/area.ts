import { basename } from 'node:path'
import type { Area } from '../core/service'

/** Names under which the download centre of the portal looks for its programs. */
const files = [
  '/ide/package/ChromeStandaloneSetup.exe',
  '/ide/package/googlechrome.dmg',
  ...[
    'qq.exe',
    'qq.dmg',
    'driver.exe',
    'remote.exe',
    'remote.dmg',
    'SETUP.EXE',
    'CH34x_Install_V1.5.pkg',
  ].map(name => `/softwares/${name}`),
]

/** Small files in place of the makers' programs, which a school puts there itself. */
export const softwares: Area = {
  name: 'softwares',
  register({ app }) {
    for (const path of files)
      app.get(path, (_request, reply) =>
        reply
          .type('application/octet-stream')
          .header('content-disposition', `attachment; filename="${basename(path)}"`)
          .send(`本地服务的示例文件，代替 ${basename(path)}\n`),
      )
  },
}
