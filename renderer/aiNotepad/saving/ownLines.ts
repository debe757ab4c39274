import { atSessionEnd } from '../../foundation/session/sessionLife';
import { groupByLine, isWord, piecesOf } from './diffByLine';

/**
 * The words of each line that the user has written or edited in any note since the sign-in. A line is recorded when this
 * window merges it into the server's text. If a colleague writes at the same position, `mergeNoteTexts` can then keep the
 * user's lines together.
 */
const ownLines = new Set<string>();

const wordsOfLine = (line: readonly string[]) => line.filter(isWord).join(' ');

/** Records the lines that the user has added or changed between `base` and `html`. */
export function rememberOwnLines(base: string, html: string): void {
  const [known, lines] = [base, html].map((text) => new Set(groupByLine(piecesOf(text)).map(wordsOfLine)));
  for (const line of lines ?? []) if (line && !known?.has(line)) ownLines.add(line);
}

export const isOwnLine = (line: readonly string[]): boolean => ownLines.has(wordsOfLine(line));

atSessionEnd(() => ownLines.clear());
