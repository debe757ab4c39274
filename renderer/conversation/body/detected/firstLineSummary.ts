import { cutText } from '../../../../common/cutText';

const MOST_CHARS = 120;
/** Matches the markdown at the beginning of a list item, heading or quote. */
const LINE_MARK = /^\s*(?:[-*+]|\d+\.|#{1,6}|>+)\s+/;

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
