import type { HostLog } from '../hostLog';

export async function setLoginCookie(_log: HostLog, _token: string, _domain: string): Promise<void> {}
