import { cutText } from '../../../../common/cutText';
import { firstPlainLine } from '../../../foundation/messageText/markdownToPlainText';

const MOST_CHARS = 120;

/** Returns the first line that isn't empty, without its formatting. */
export function firstLineSummary(text: string): string {
  const line = firstPlainLine(text);
  return line.length > MOST_CHARS ? `${cutText(line, MOST_CHARS - 1).trimEnd()}…` : line;
}
