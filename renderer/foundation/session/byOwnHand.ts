import { atSessionEnd } from './sessionLife';

/** What the person is giving up by themselves: the event that tells of it may come before the answer. */
const given = new Set<string>();
atSessionEnd(() => given.clear());

/** `thing` names it, such as "room 5". */
export async function byOwnHand<Answer>(thing: string, giveUp: () => Promise<Answer>): Promise<Answer> {
  given.add(thing);
  try {
    return await giveUp();
  } finally {
    given.delete(thing);
  }
}

export const isByOwnHand = (thing: string): boolean => given.has(thing);
