import { MINUTE_MS } from '../../../common/durations';

/** Loading a text rarely takes longer, even on a slow network. */
const SLOW_LOAD_MS = 2000;

/**
 * Loads the server's version of a text, into which the user's changes will be merged. Loads it again if the response is
 * late, because the connection was interrupted, or because the computer has slept. Others, or the user on another device,
 * may have changed the text meanwhile, and saving would overwrite this.
 */
export async function loadCurrentVersion<Version>(load: () => Promise<Version>): Promise<Version> {
  for (let isFirst = true; ; isFirst = false) {
    const askedAt = Date.now();
    const version = await load();
    // On a very slow network, each response is late, so the text is only loaded twice. Requests time out in less than a
    // minute, so if it took longer, the computer has slept.
    if (Date.now() - askedAt < (isFirst ? SLOW_LOAD_MS : MINUTE_MS)) return version;
  }
}
