import { escapeXml } from '#common/xml-text'
import { emoticonPicture } from '../../shell/vocabulary/emoticons'
import { WebConfig } from '../../shell/web-config'

const { url, faceMsg } = WebConfig.regex
const tokens = new RegExp(`${url.source}|${faceMsg.source}`, 'gi')

/** Markup of a text that somebody has typed: web addresses become links, emoticons their pictures. */
export function chatHtml(text: string): string {
  let html = ''
  let end = 0
  for (const { 0: token, index } of text.matchAll(tokens)) {
    html += escapeXml(text.slice(end, index)) + (emoticon(token) ?? link(token) ?? escapeXml(token))
    end = index + token.length
  }
  return html + escapeXml(text.slice(end))
}

function emoticon(label: string): string | undefined {
  const picture = emoticonPicture(label)
  return picture && `<img class="emotion" width="24" height="24" src="${picture}" alt="${label}">`
}

/** Other schemes can start programs, even this one with another student's account. */
function link(address: string): string | undefined {
  if (!/^(https?:\/\/|www\.)/i.test(address)) return
  const target = /^www/i.test(address) ? `http://${address}` : address
  if (signsIn(target)) return
  return `<a href="${escapeXml(target)}" target="_blank" rel="noopener noreferrer">${escapeXml(address)}</a>`
}

/** A page of ours takes the login in its address, and whoever follows it works for somebody else from then on. */
function signsIn(address: string): boolean {
  let parts: URL
  try {
    parts = new URL(address)
  } catch {
    return false
  }
  const { host, search, hash } = parts
  const read = (search + hash).replace(/%([2-7][\da-f])/gi, (_, code) =>
    String.fromCharCode(Number(`0x${code}`)),
  )
  return host === location.host && /\btoken=/.test(read)
}
