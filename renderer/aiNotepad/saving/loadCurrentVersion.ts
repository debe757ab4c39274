import { MINUTE_MS } from '../../../common/durations';

/**
 * Loads the server's version of a text, into which the user's changes will be merged. Loads it again if the computer has
 * slept meanwhile, because the user may have changed the text on another device.
 */
export async function loadCurrentVersion<Version>(load: () => Promise<Version>): Promise<Version> {
  for (;;) {
    const askedAt = Date.now();
    const version = await load();
    // Requests time out in less than a minute, so even on a slow network, only a sleep takes longer.
    if (Date.now() - askedAt < MINUTE_MS) return version;
  }
}
