import { platform } from './platform';

async function sha256(text: string): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  return [...new Uint8Array(digest)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** A page in its own context can't read the machine's environment, so the fallback name is "unknown" there. */
function computerName(): string {
  const runtime = (globalThis as { process?: { env?: Record<string, string | undefined> } }).process;
  return runtime?.env?.COMPUTERNAME || 'unknown';
}

/** The machine's identifier, or with `raw` off its digest. */
export async function getMachineId(raw = true): Promise<string> {
  if (platform.env.platform === 'win32') {
    const registered = await platform.machineId.queryWindowsRegistry().catch(() => null);
    if (!registered) return sha256(computerName());
    return raw ? registered : sha256(registered);
  }
  const identifier = platform.machineId.get();
  return raw ? identifier : sha256(identifier);
}
