/** Films, maps and drawings, which the editor of notes can't show. */
const UNSHOWN = ['iframe', 'video', 'audio', 'object', 'embed', 'svg', 'math', 'canvas'];

export const UNSHOWN_PARTS = UNSHOWN.join(',');

const pattern = new RegExp(`<(?:${UNSHOWN.join('|')})\\b`, 'i');

export const hasUnshownParts = (html: string): boolean => pattern.test(html);

/** Puts something else in the place of each such part. Nothing of the text is loaded or run meanwhile. */
export function replaceUnshownParts(html: string, markOf: (part: string) => string): string {
  if (!hasUnshownParts(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const part of body.querySelectorAll(UNSHOWN_PARTS)) {
    if (part.parentElement?.closest(UNSHOWN_PARTS)) continue;
    const mark = markOf(part.outerHTML);
    // Between paragraphs it gets one of its own.
    part.outerHTML = part.parentElement === body ? `<p>${mark}</p>` : mark;
  }
  return body.innerHTML;
}
