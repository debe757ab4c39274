import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { hostState, sendToRenderer } from './hostState';

const FILE_NAME = 'darazeduduziro.txt';

/** On Windows, an administrator can put a file with the tenant's domain beside the executable. */
export async function readPrefilledDomain(folder = dirname(process.execPath)): Promise<void> {
  const content = await readFile(join(folder, FILE_NAME), 'utf8').catch(() => null);
  if (content === null) return;
  hostLog.info(`[checkprefilledURL DATA = ] : ${content}`);
  hostState.prefilledDomain = content;
}

export const sendPrefilledDomain: () => void = guarded('[sendPrefilledDomain]', () => {
  if (hostState.prefilledDomain) sendToRenderer('setPrefilledURL', hostState.prefilledDomain);
});
