import { type HlsConfig, XhrLoader } from 'hls.js'
import { askedAgainHeaders, relayed } from '#common/relay'

/** A connection of which nothing more comes for so long, in milliseconds, has died. However slow, a live one may go on. */
const silence = 20_000

/** Addresses whose last request has ended so. */
const silent = new Set<string>()

/** Brings the playlists and pieces of a film, and asks anew for those of which nothing more comes. */
export class PieceLoader extends XhrLoader {
  constructor(config: HlsConfig) {
    super({
      ...config,
      xhrSetup(request, url) {
        // The pages' own origin is not welcome on every host.
        const { href, origin, pathname } = new URL(relayed(url), location.href)
        request.open('GET', href, true)
        if (!silent.delete(url) || origin !== location.origin) return
        for (const [name, value] of Object.entries(askedAgainHeaders(pathname)))
          request.setRequestHeader(name, value)
      },
    })
  }

  protected override loadInternal(): void {
    super.loadInternal()
    this.getNetworkDetails()?.addEventListener('progress', () => {
      clearTimeout(this.requestTimeout)
      this.requestTimeout = window.setTimeout(() => this.loadtimeout(), silence)
    })
  }

  protected override loadtimeout(): void {
    if (this.context) silent.add(this.context.url)
    super.loadtimeout()
  }
}
