import { currentAccountKey } from '../../composer/unsent/composerDb';
import { savedEntries } from '../../foundation/session/savedEntries';
import { atSessionEnd } from '../../foundation/session/sessionLife';
import { text } from '../../server/apiSchemas/schemaParts';
import type { Id } from '../../server/endpoints/pathParts';

const { read, keep } = savedEntries('noteQuestions', text);
const underWay = new Set<string>();
atSessionEnd(() => underWay.clear());

/**
 * Unsent questions to the AI, one for each note. They are stored until the response starts. `read` returns null while a
 * question is being sent.
 */
export const questionDrafts = {
  read: (account: string, place: string) => (underWay.has(place) ? null : read(account, place)),
  keep,
};

/**
 * Hides a question while it is being sent. Call the returned function with true to delete the question, or with false
 * to show it again.
 */
export function hideQuestionWhileSending(noteId: Id): (isTaken: boolean) => void {
  const [account, place] = [currentAccountKey() ?? '', String(noteId)];
  underWay.add(place);
  return (isTaken) => {
    if (underWay.delete(place) && isTaken) keep(account, place, null);
  };
}

/** Shows a question in the text field of its note again, unless the user has typed another one there. */
export function returnQuestion(noteId: Id, question: string): void {
  const [account, place] = [currentAccountKey() ?? '', String(noteId)];
  if (!read(account, place)) keep(account, place, question);
}
