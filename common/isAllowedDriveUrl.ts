/** Loopback hosts. HTTP is safe for them, because the requests never leave this computer. */
export const DRIVE_LOOPBACK_HOSTS: readonly string[] = ['localhost', '127.0.0.1', '[::1]'];

/** True when an address from a drive response may be opened or fetched. */
export function isAllowedDriveUrl(text: string): boolean {
  if (!URL.canParse(text)) return false;
  const { protocol, hostname, username, password } = new URL(text);
  if (username || password) return false;
  return protocol === 'https:' || (protocol === 'http:' && DRIVE_LOOPBACK_HOSTS.includes(hostname));
}
