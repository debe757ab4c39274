import { platform } from './platform';

async function sha256(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return [...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** Returns "unknown" in a page with context isolation, which can't read environment variables. */
function computerName(): string {
  const runtime = (globalThis as { process?: { env?: Record<string, string | undefined> } }).process;
  return runtime?.env?.COMPUTERNAME || 'unknown';
}

/**
 * Returns the ID of this computer, or its SHA-256 hash if `raw` is false. If Windows has no ID, returns a hash of the
 * computer's name.
 */
export async function getMachineId(raw = true): Promise<string> {
  if (platform.env.platform === 'win32') {
    const registered = await platform.machineId.queryWindowsRegistry().catch(() => null);
    if (!registered) return sha256(computerName());
    return raw ? registered : sha256(registered);
  }
  const identifier = platform.machineId.get();
  return raw ? identifier : sha256(identifier);
}
