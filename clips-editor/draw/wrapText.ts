/** The lines that a text takes at a width; only words that are wider than that are broken. */
export function wrapText(text: string, limit: number, widthOf: (text: string) => number): string[] {
  return text.split('\n').flatMap((paragraph) => wrapParagraph(paragraph, limit, widthOf));
}

function wrapParagraph(paragraph: string, limit: number, widthOf: (text: string) => number): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of paragraph.split(' ')) {
    const longer = line ? `${line} ${word}` : word;
    if (widthOf(longer) <= limit) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    line = '';
    if (widthOf(word) <= limit) {
      line = word;
      continue;
    }
    for (const character of word) {
      if (line && widthOf(line + character) > limit) {
        lines.push(line);
        line = '';
      }
      line += character;
    }
  }
  return [...lines, line];
}
