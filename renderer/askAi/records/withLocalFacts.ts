import type { AskAiMessageRecord } from './askAiRecords';
import { knownOnly } from './knownOnly';
import { sameAskAiMessage } from './toAskAiMessages';

function addFacts(read: AskAiMessageRecord, known: AskAiMessageRecord): AskAiMessageRecord {
  const { attachments, escalated, forms, followUps } = known;
  const { confirmation } = read;
  const resolved = known.confirmation?.resolved;
  return {
    ...knownOnly({ attachments, escalated, forms, followUps }),
    ...read,
    ...(confirmation && resolved && { confirmation: { ...confirmation, resolved } }),
  };
}

/**
 * A conversation that was read anew, with what the server doesn't tell of its turns: the files of a question, what became
 * of the forms in an answer, and what the person has decided. Both lists end alike.
 */
export function withLocalFacts(
  read: readonly AskAiMessageRecord[],
  known: readonly AskAiMessageRecord[],
): AskAiMessageRecord[] {
  const messages = [...read];
  let end = messages.length;
  for (const turn of known.toReversed()) {
    const place = messages.findLastIndex((message, index) => index < end && sameAskAiMessage(message, turn));
    const message = messages[place];
    if (!message) continue;
    messages[place] = addFacts(message, turn);
    end = place;
  }
  return messages;
}
