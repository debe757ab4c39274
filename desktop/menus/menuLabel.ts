interface MenuLabel {
  text: string;
  /** The place in `text` of the letter that chooses the item; -1 without one. */
  accessKeyAt: number;
}

/**
 * "&File" marks F as the letter that chooses the item, "&&" is one "&". An "&" inside a word or before a space is a
 * plain sign: names of people and companies hold them.
 */
export function readMenuLabel(label: string): MenuLabel {
  let text = '';
  let accessKeyAt = -1;
  for (let at = 0; at < label.length; at++) {
    const isMark = label[at] === '&' && /^[\p{L}\d]/u.test(label.slice(at + 1)) && !/[\p{L}\d]$/u.test(text);
    if (label[at] === '&' && label[at + 1] === '&') at++;
    else if (isMark && accessKeyAt < 0) {
      accessKeyAt = text.length;
      continue;
    }
    text += label[at];
  }
  return { text, accessKeyAt };
}
