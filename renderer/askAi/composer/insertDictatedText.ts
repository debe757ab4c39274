interface Insertion {
  text: string;
  /** Position of the cursor after the inserted text. */
  caret: number;
}

/** Inserts dictated words at the cursor and adds the necessary spaces. */
export function insertDictatedText(text: string, words: string, caret: number = text.length): Insertion {
  const before = text.slice(0, caret);
  const after = text.slice(caret);
  const written = `${/\S$/.test(before) ? ' ' : ''}${words}${/^\s/.test(after) ? '' : ' '}`;
  // If the next character is already a space, the cursor is placed after it.
  const behind = after.startsWith(' ') ? 1 : 0;
  return { text: before + written + after, caret: caret + written.length + behind };
}
