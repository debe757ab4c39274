import { collapseSpaces } from '../../../common/collapseSpaces';
/** A text on one line, cut to a length; null when nothing is left of it. */
export function shortPreview(text: string | null | undefined, length = 80): string | null {
  const line = collapseSpaces(text ?? '');
  if (!line) return null;
  return line.length > length ? `${line.slice(0, length - 1)}…` : line;
}
