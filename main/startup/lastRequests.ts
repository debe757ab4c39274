import { signedInPerson } from '../signedInPerson';
import { isEndAwaited } from '../updates/installOnQuit';

/** Longer than a short request needs to reach the server, on a new connection too. */
const LONGEST_WAY_MS = 1000;

/**
 * What the pages tell as they close, such as what was read and that the person has gone, would end with the browser. Null
 * when nobody is signed in, or something waits for the application's end.
 */
export function lastRequests(): Promise<unknown> | null {
  if (!signedInPerson() || isEndAwaited()) return null;
  return new Promise((resolve) => setTimeout(resolve, LONGEST_WAY_MS));
}
