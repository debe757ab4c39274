import { collapseSpaces } from '../../../common/collapseSpaces';
import { cutText } from '../../../common/cutText';
/** Returns a text on one line, shortened to `length`. Null for an empty text. */
export function shortPreview(text: string | null | undefined, length = 80): string | null {
  const line = collapseSpaces(text ?? '');
  if (!line) return null;
  return line.length > length ? `${cutText(line, length - 1)}…` : line;
}
