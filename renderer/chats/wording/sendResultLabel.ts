import { joinPhrases } from '../../foundation/text/phrases';
import { translator } from '../../foundation/text/translator';
import { countLabel } from './countLabel';

type Names = readonly (string | null | undefined)[];

function resultLabel(count: number, names: Names, noneKey: string, oneKey: string, manyKey: string): string {
  const result = count === 0 ? translator.__(noneKey) : countLabel(count, oneKey, manyKey);
  return joinPhrases(result, ...new Set(names.map((name) => name?.trim())));
}

/**
 * Returns a text such as "Sent to 2 conversations.", and adds why other conversations refused the message. `names`
 * contains these reasons.
 */
export const sendResultLabel = (count: number, names: Names = []): string =>
  resultLabel(count, names, 'chat_send_nothing_sent', 'chat_sent_to_one', 'chat_sent_to_n');

export const forwardResultLabel = (count: number, names: Names = []): string =>
  resultLabel(count, names, 'chat_forward_nothing_sent', 'chat_forwarded_to_one', 'chat_forwarded_to_n');
