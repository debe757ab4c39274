import { collapseSpaces } from '../../../common/collapseSpaces';
import { cutText } from '../../../common/cutText';
/** A text on one line, cut to a length; null when nothing is left of it. */
export function shortPreview(text: string | null | undefined, length = 80): string | null {
  const line = collapseSpaces(text ?? '');
  if (!line) return null;
  return line.length > length ? `${cutText(line, length - 1)}…` : line;
}
