const PARAGRAPH_WITHOUT_GAP = /<p\b[^>]*\bmargin:\s*(?:0[\w.]*\s*)+[;"']/gi;

/**
 * Removes the empty lines that browsers add to copied text below each `<p>`, if the page shows the paragraphs without a
 * gap. Some email programs write such a paragraph for each line.
 */
export function withoutAddedLines(text: string, html: string): string {
  const paragraphs = html.match(PARAGRAPH_WITHOUT_GAP)?.length ?? 0;
  const lines = text.replace(/\r\n?/g, '\n');
  const added = lines.match(/\n\n/g)?.length ?? 0;
  return paragraphs > 1 && added >= paragraphs - 1 ? lines.replace(/\n\n/g, '\n') : text;
}
