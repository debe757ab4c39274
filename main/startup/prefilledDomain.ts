import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { hostState, sendToRenderer } from './hostState';

const FILE_NAME = 'darazeduduziro.txt';

/** Reads the tenant's domain from a file beside the executable, in which an administrator can store it on Windows. */
export async function readPrefilledDomain(folder = dirname(process.execPath)): Promise<void> {
  const content = await readFile(join(folder, FILE_NAME), 'utf8').catch(() => null);
  if (content === null) return;
  hostLog.info(`[checkprefilledURL DATA = ] : ${content}`);
  hostState.prefilledDomain = content;
}

export const sendPrefilledDomain: () => void = guarded('[sendPrefilledDomain]', () => {
  if (hostState.prefilledDomain) sendToRenderer('setPrefilledURL', hostState.prefilledDomain);
});
