interface MenuLabel {
  text: string;
  /** Index in `text` of the letter whose key chooses the menu item. -1 if there is none. */
  accessKeyAt: number;
}

/**
 * Returns the text of a label and its access key. In "&File" the key is F, and "&&" means "&". An "&" inside a word or
 * before a space is plain text, because names such as "R&D" contain it.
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
