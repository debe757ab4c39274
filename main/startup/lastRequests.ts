import { signedInPerson } from '../signedInPerson';
import { isEndAwaited } from '../updates/installOnQuit';

/** Milliseconds in which a short request reaches the server, even on a new connection. */
const LONGEST_WAY_MS = 1000;

/**
 * Delays the end of the app, so that the last requests of its pages arrive, for example to report read messages. Null
 * when no delay is needed because nobody is signed in, or when something waits for the app to end, such as an
 * installer.
 */
export function lastRequests(): Promise<unknown> | null {
  if (!signedInPerson() || isEndAwaited()) return null;
  return new Promise((resolve) => setTimeout(resolve, LONGEST_WAY_MS));
}
