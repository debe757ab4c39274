import { signedInPerson } from '../signedInPerson';
import { isEndAwaited } from '../updates/installOnQuit';

/** Milliseconds that a short request needs at most to reach the server, even on a new connection. */
const LONGEST_WAY_MS = 1000;

/**
 * Gives pages time for their last requests when they close, for example to report read messages. The browser would end
 * too early otherwise. Null when nobody is signed in, or when something waits for the app to end, such as an installer.
 */
export function lastRequests(): Promise<unknown> | null {
  if (!signedInPerson() || isEndAwaited()) return null;
  return new Promise((resolve) => setTimeout(resolve, LONGEST_WAY_MS));
}
