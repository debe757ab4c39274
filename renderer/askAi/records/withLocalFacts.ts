import type { AskAiMessageRecord } from './askAiRecords';
import { omitNullish } from './omitNullish';
import { sameAskAiMessage } from './toAskAiMessages';

function addFacts(read: AskAiMessageRecord, known: AskAiMessageRecord): AskAiMessageRecord {
  const { attachments, escalated, forms, followUps } = known;
  const { confirmation } = read;
  const resolved = known.confirmation?.resolved;
  return {
    ...omitNullish({ attachments, escalated, forms, followUps }),
    ...read,
    ...(confirmation && resolved && { confirmation: { ...confirmation, resolved } }),
  };
}

/**
 * Called after a conversation was loaded again. Copies data that the server doesn't send, for example submitted forms,
 * from the `known` messages to the loaded ones.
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
