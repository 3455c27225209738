import { deployment } from '#common/deployment'
import { uploadSize } from '#common/device-check/speed'
import type { PageContext } from '#platform/shell/page-context'
import { ping } from '../network/ping'
import { sendZeros } from '../network/speed-test-upload'

/** How well the school's services are reached. */
export function network({ signal }: PageContext) {
  return {
    /** Milliseconds to the school's web site, or nothing when it does not answer. */
    ping: () => ping(deployment().siteOrigin),
    /** Sends the speed test's bytes as the student with this token, for so many milliseconds at most. */
    async testUpload(token: string, limit: number, progress: (sent: number) => void): Promise<void> {
      await sendZeros(`${deployment().apiOrigin}/v1/scratch-server/student/upload_mt`, {
        size: uploadSize,
        fields: { token },
        progress,
        signal: AbortSignal.any([signal, AbortSignal.timeout(limit)]),
      })
    },
  }
}
