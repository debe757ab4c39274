interface Insertion {
  text: string;
  /** Behind what was inserted. */
  caret: number;
}

/** Puts spoken words into a text at a caret, with the spaces that they need there. */
export function insertDictatedText(text: string, words: string, caret: number = text.length): Insertion {
  const before = text.slice(0, caret);
  const after = text.slice(caret);
  const written = `${/\S$/.test(before) ? ' ' : ''}${words}${/^\s/.test(after) ? '' : ' '}`;
  // The caret stands behind the space that follows, whoever wrote it.
  const behind = /^\s/.test(after) ? 1 : 0;
  return { text: before + written + after, caret: caret + written.length + behind };
}
