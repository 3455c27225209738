import type { AxiosRequestConfig } from 'axios'
import { deployment } from '#common/deployment'
import { createHttp } from '#common/http'
import type { MessagingLogin } from './messaging'

/** For a whole file, in milliseconds: on a slow line a large one takes minutes. */
const transferLimit = 200_000

const http = createHttp(() => deployment().messagingOrigin, transferLimit)

/** Where a file lies that is named by its id alone. */
export function fileAddress(id: string): string {
  return `${deployment().messagingOrigin}/messaging/files/${encodeURIComponent(id)}`
}

/** Where files of the people of a class lie. A setting without a value is no place. */
function keptFolders(): URL[] {
  const { apiOrigin, siteOrigin, messagingOrigin, storageOrigin, contentHosts } = deployment()
  const schoolHosts = [apiOrigin, siteOrigin].map(address => new URL(address).host)
  const uploads = [messagingOrigin, apiOrigin].filter(Boolean).map(origin => `${origin}/messaging/files`)
  const contents = contentHosts.flatMap(({ content, storage }) => [content, storage])
  return [...uploads, ...[storageOrigin, ...contents].filter(Boolean)]
    .map(address => new URL(`${address.replace(/\/$/, '')}/`))
    .filter(({ host, pathname }) => pathname !== '/' || !schoolHosts.includes(host))
}

/** A service behind a secure site may name its files "http:", where the settings have the very same host with "https:". */
export function securely(address: string): string {
  if (!/^http:\/\//i.test(address)) return address
  const url = new URL(address)
  const origins = keptFolders().map(({ origin }) => origin)
  if (origins.includes(url.origin) || !origins.includes(`https://${url.host}`)) return address
  url.protocol = 'https:'
  return url.href
}

/**
 * Whether the school keeps the file of a classmate's message. An address elsewhere would tell its owner who looks at it,
 * and from where; any other one at the school would be asked with the student's cookies.
 */
export function isKeptFile(address: string): boolean {
  try {
    const { origin, pathname } = new URL(securely(address), location.href)
    // Servers may read "%2f" as "/" before they follow "..".
    if (decodeURIComponent(pathname).split(/[/\\]/).includes('..')) return false
    return keptFolders().some(folder => folder.origin === origin && pathname.startsWith(folder.pathname))
  } catch {
    return false
  }
}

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
