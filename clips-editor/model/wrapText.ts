/** Scripts in which lines can break between most characters, even within a word. */
const IDEOGRAPH =
  '[\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Hangul}ー、。，．！？」』）】〉》・]';
const STAYS_BEHIND = '[ー、。，．！？」』）】〉》・]';
const WITHIN_WORDS = new RegExp(
  `(?<=[\\p{L}]-)(?=\\p{L})|(?<=${IDEOGRAPH})(?!${STAYS_BEHIND})|(?=${IDEOGRAPH})(?<![「『（【〈《])(?!${STAYS_BEHIND})`,
  'u',
);

/**
 * Breaks a text into lines at the same places as a text field does: at spaces, after hyphens, and between Chinese,
 * Japanese and Korean characters. Other words are split only if they are wider than a line.
 */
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
