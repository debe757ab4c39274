import { rememberServedFile } from '../servedFiles';
import { Refusal } from './logBridgeFailure';

/** What the bridge asks while its page waits; each checks its own values, and a failure gives the bridge's fallback. */
export const bridgeCalls: Record<string, (...values: unknown[]) => unknown> = {
  // The bridge alone says this, of files that the browser gave the page.
  'files.given'(...paths) {
    if (!paths.every((path) => typeof path === 'string')) throw new Refusal('refused non-string path');
    paths.forEach(rememberServedFile);
  },
};
