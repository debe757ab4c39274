/** Scripts that are written without blanks, whose lines end anywhere but around some marks. */
const IDEOGRAPH =
  '[\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Hangul}ー、。，．！？」』）】〉》・]';
const STAYS_BEHIND = '[ー、。，．！？」』）】〉》・]';
const WITHIN_WORDS = new RegExp(
  `(?<=[\\p{L}]-)(?=\\p{L})|(?<=${IDEOGRAPH})(?!${STAYS_BEHIND})|(?=${IDEOGRAPH})(?<![「『（【〈《])(?!${STAYS_BEHIND})`,
  'u',
);

/** The lines that a text takes at a width, ended where a field ends them; only what is wider than that is broken. */
export function wrapText(text: string, limit: number, widthOf: (text: string) => number): string[] {
  return text.split('\n').flatMap((paragraph) => wrapParagraph(paragraph, limit, widthOf));
}

function wrapParagraph(paragraph: string, limit: number, widthOf: (text: string) => number): string[] {
  const lines: string[] = [];
  let line = '';
  const add = (part: string, blank: string) => {
    const longer = line ? line + blank + part : part;
    if (widthOf(longer) <= limit) {
      line = longer;
      return;
    }
    if (line) lines.push(line);
    line = '';
    if (widthOf(part) <= limit) {
      line = part;
      return;
    }
    for (const character of part) {
      if (line && widthOf(line + character) > limit) {
        lines.push(line);
        line = '';
      }
      line += character;
    }
  };
  for (const word of paragraph.split(' ')) {
    for (const [place, part] of word.split(WITHIN_WORDS).entries()) add(part, place === 0 ? ' ' : '');
  }
  return [...lines, line];
}
