/**
 * What the argument or the URL of a launch asks for; empty texts where it asks for nothing. The URL is spelled so by the
 * sites that lead here.
 */
export interface LaunchValues {
  token: string
  lookUrl: string
  /** Query of the robot page, with "@" in place of "&". */
  previewQuery: string
  previewTitle: string
}

/** The decoded value of a query's item, or nothing when the item is missing or cannot be decoded. */
export function getQueryValue(name: string, query: string | undefined): string | undefined {
  const item = query?.split('&').find(part => part.startsWith(`${name}=`))
  try {
    return item === undefined ? undefined : decodeURIComponent(item.slice(name.length + 1))
  } catch {
    return undefined
  }
}

function behind(marker: string, text: string): string | undefined {
  const start = text.indexOf(marker)
  return start < 0 ? undefined : text.slice(start + marker.length)
}

export function readLaunch(address: string): LaunchValues {
  const preview = behind('rovikPreview?', address)
  return {
    token: getQueryValue('token', behind('?', address)) ?? '',
    lookUrl: getQueryValue('lookURL', behind('open?', address)) ?? '',
    previewQuery: getQueryValue('lookRovik', preview) ?? '',
    previewTitle: getQueryValue('title', preview) ?? '',
  }
}
