/** Address of a file as it is now, past everything that caches keep. */
export const freshAddress = (address: string) =>
  `${address}${address.includes('?') ? '&' : '?'}t=${Date.now()}`
