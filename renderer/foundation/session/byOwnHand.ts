import { atSessionEnd } from './sessionLife';

/**
 * Things that the user is giving up at the moment, such as a room. The server's event about it may arrive before the
 * response.
 */
const given = new Set<string>();
atSessionEnd(() => given.clear());

/** Marks something that the user gives up while the request for that is running. `thing` is for example "room 5". */
export async function byOwnHand<Answer>(thing: string, giveUp: () => Promise<Answer>): Promise<Answer> {
  given.add(thing);
  try {
    return await giveUp();
  } finally {
    given.delete(thing);
  }
}

export const isByOwnHand = (thing: string): boolean => given.has(thing);
