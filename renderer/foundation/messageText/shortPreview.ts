/** A text on one line, cut to a length; null when nothing is left of it. */
export function shortPreview(text: string | null | undefined, length = 80): string | null {
  const line = (text ?? '').replace(/\s+/g, ' ').trim();
  if (!line) return null;
  return line.length > length ? `${line.slice(0, length - 1)}…` : line;
}
