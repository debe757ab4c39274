import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { guarded } from '../guarded';
import { hostLog } from '../hostLog';
import { hostState, sendToRenderer } from './hostState';

const FILE_NAME = 'darazeduduziro.txt';

/** An administrator can lay a file with the tenant's domain beside the Windows executable. */
export async function readPrefilledDomain(folder = dirname(process.execPath)): Promise<void> {
  const content = await readFile(join(folder, FILE_NAME), 'utf8').catch(() => null);
  if (content === null) return;
  hostLog.info(`[checkprefilledURL DATA = ] : ${content}`);
  hostState.prefilledDomain = content;
}

/** Sends the prefilled domain to the main page when there is one. */
export const sendPrefilledDomain: () => void = guarded('[sendPrefilledDomain]', () => {
  if (hostState.prefilledDomain) sendToRenderer('setPrefilledURL', hostState.prefilledDomain);
});
