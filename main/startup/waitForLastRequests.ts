import { signedInUserKey } from '../signedInUserKey';
import { shouldQuitImmediately } from '../updates/installOnQuit';

/** Milliseconds for the last requests to reach the server before the app ends. */
const LONGEST_WAY_MS = 1000;

/**
 * Returns a promise that delays the end of the app by a second. The last requests of the pages then still reach the
 * server, for example to report read messages. Null when the app should end at once.
 */
export function waitForLastRequests(): Promise<unknown> | null {
  if (!signedInUserKey() || shouldQuitImmediately()) return null;
  return new Promise((resolve) => setTimeout(resolve, LONGEST_WAY_MS));
}
