import tls from 'node:tls'

/** Node.js 20 lacks them, and so do its types. */
interface CertificateStore {
  getCACertificates?(kind: 'default' | 'system'): string[]
  setDefaultCACertificates?(certificates: string[]): void
}

/**
 * Trusts whom the computer trusts, as the browser does: a virus scanner or a filter for children may look into every
 * connection, with a certificate that only the system knows.
 */
export function trustSystemCertificates(): void {
  const { getCACertificates, setDefaultCACertificates } = tls as CertificateStore
  if (!getCACertificates || !setDefaultCACertificates) return
  try {
    setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')])
  } catch (error) {
    // A store that cannot be read leaves the built-in ones.
    console.error(error)
  }
}
