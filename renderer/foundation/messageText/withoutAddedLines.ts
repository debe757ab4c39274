const PARAGRAPH_WITHOUT_GAP = /<p\b[^>]*\bmargin:\s*(?:0(?:\.0\d*)?[a-z]*\s*)+[;"']/gi;
/**
 * Matches the units that email programs write. Other pages whose paragraphs have no margin usually have a gap of
 * another kind, such as padding.
 */
const EMAIL_MARGIN = /\bmargin:\s*0(?:cm|in)\b/i;
const EMPTY_PARAGRAPH = /\n\n\s*\n\n/;

/**
 * Removes the empty lines that browsers add to copied text below each `<p>`, if the page shows the paragraphs without a
 * gap. Some email programs write such a paragraph for each line.
 */
export function withoutAddedLines(text: string, html: string): string {
  const paragraphs = html.match(PARAGRAPH_WITHOUT_GAP)?.length ?? 0;
  const lines = text.replace(/\r\n?/g, '\n');
  const added = lines.match(/\n\n/g)?.length ?? 0;
  const isEmail = EMAIL_MARGIN.test(html) || EMPTY_PARAGRAPH.test(lines);
  return isEmail && paragraphs > 1 && added >= paragraphs - 1 ? lines.replace(/\n\n/g, '\n') : text;
}
