import { cutText } from '../../../../common/cutText';

const MOST_CHARS = 120;
/**
 * Matches the markdown at the beginning of a list item, heading or quote. Numbers other than "1." are kept, because they
 * are usually dates, such as "24. December".
 */
const LINE_MARK = /^\s*(?:[-*+]|1\.|#{1,6}|>+)\s+/;

/** Returns the first line that isn't empty, without its formatting. */
export function firstLineSummary(text: string): string {
  const lines = text.split(/\r\n?|\n/).map((line) =>
    line
      .replace(LINE_MARK, '')
      .replace(/[*_~`]/g, '')
      .replace(/\s+/g, ' ')
      .trim(),
  );
  const line = lines.find(Boolean) ?? '';
  return line.length > MOST_CHARS ? `${cutText(line, MOST_CHARS - 1).trimEnd()}…` : line;
}
