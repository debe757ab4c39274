import { atSessionEnd } from './sessionLife';

/**
 * Rooms, notes and notebooks that the user is leaving or deleting at the moment. When the server sends an event about
 * this, the user must not be told that they have lost access.
 */
const given = new Set<string>();
atSessionEnd(() => given.clear());

/**
 * Runs a request with which the user leaves or deletes `thing`, for example "room 5". Until it ends, `isOwnRemoval`
 * returns true for `thing`, so that the user isn't told that they have lost access.
 */
export async function runOwnRemoval<Result>(thing: string, giveUp: () => Promise<Result>): Promise<Result> {
  given.add(thing);
  try {
    return await giveUp();
  } finally {
    given.delete(thing);
  }
}

export const isOwnRemoval = (thing: string): boolean => given.has(thing);
