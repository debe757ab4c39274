/**
 * True for http and https addresses, false for text that can't be parsed.
 */
export function isWebAddress(address: string): boolean {
  return /^https?:$/.test(URL.parse(address)?.protocol ?? '');
}
