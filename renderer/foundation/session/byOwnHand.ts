import { atSessionEnd } from './sessionLife';

/**
 * Things that the user is giving up at the moment, such as a room that they are leaving. The server's event about this
 * may arrive before the response to the request. The user must then not be told that they have lost access.
 */
const given = new Set<string>();
atSessionEnd(() => given.clear());

/**
 * Runs a request with which the user gives something up, such as a room. Until it ends, `isByOwnHand` is true for
 * `thing`, for example "room 5".
 */
export async function byOwnHand<Result>(thing: string, giveUp: () => Promise<Result>): Promise<Result> {
  given.add(thing);
  try {
    return await giveUp();
  } finally {
    given.delete(thing);
  }
}

export const isByOwnHand = (thing: string): boolean => given.has(thing);
