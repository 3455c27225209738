import type { AxiosRequestConfig } from 'axios'
import { deployment } from '#common/deployment'
import { createHttp } from '#common/http'
import type { MessagingLogin } from './messaging'

const http = createHttp(() => deployment().messagingOrigin)

/** Where a file lies that is named by its id alone. */
export function fileAddress(id: string): string {
  return `${deployment().messagingOrigin}/messaging/files/${encodeURIComponent(id)}`
}

/** An address elsewhere would tell its owner who looks at it, and from where. */
export const isKeptFile = (address: string) => address.startsWith(fileAddress(''))

/** Answers the file's address. */
export async function uploadFile(
  { userID, userSig }: MessagingLogin,
  file: Blob,
  options?: AxiosRequestConfig,
): Promise<string> {
  const form = new FormData()
  form.append('userID', userID)
  form.append('userSig', userSig)
  form.append('file', file)
  const { data } = await http.post<{ access_url: string }>('/messaging/files', form, options)
  return data.access_url
}

export async function downloadFile(id: string, options?: AxiosRequestConfig): Promise<Blob> {
  const { data } = await http.get<Blob>(fileAddress(id), { ...options, responseType: 'blob' })
  return data
}
