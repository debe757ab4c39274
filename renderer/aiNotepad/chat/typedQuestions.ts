import { keptAccount } from '../../composer/kept/keptDb';
import { keptEntries } from '../../foundation/session/keptEntries';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { text } from '../../server/apiSchemas/schemaParts';
import type { Id } from '../../server/endpoints/pathParts';

const { read, keep } = keptEntries('noteQuestions', text);
const underWay = new Set<string>();
atSessionEnd(() => underWay.clear());

/**
 * What is typed beside each note, until an answer to it begins: the panel goes with its note, the words stay. A question that
 * is on its way isn't given.
 */
export const typedQuestions = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

/** A note's typed question is on its way. Answers what ends that: it is forgotten, or stands in its box again. */
export function questionSent(noteId: Id): (isTaken: boolean) => void {
  const [account, place] = [keptAccount() ?? '', String(noteId)];
  underWay.add(place);
  return (isTaken) => {
    if (underWay.delete(place) && isTaken) keep(account, place, null);
  };
}
