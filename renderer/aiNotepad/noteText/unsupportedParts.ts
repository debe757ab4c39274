/** Videos, maps and drawings, which the note editor can't display. */
const UNSHOWN = ['iframe', 'video', 'audio', 'object', 'embed', 'svg', 'math', 'canvas'];

export const UNSUPPORTED_PARTS = UNSHOWN.join(',');

const pattern = new RegExp(`<(?:${UNSHOWN.join('|')})\\b`, 'i');

export const hasUnsupportedParts = (html: string): boolean => pattern.test(html);

/** True for HTML with an image, a video or a similar part. Such a note isn't empty, even if it has no text. */
export const hasPictures = (html: string): boolean => /<img\b/i.test(html) || hasUnsupportedParts(html);

/**
 * Replaces each part that the editor can't display, such as a video, with the result of `markOf`. Nothing in the HTML
 * is loaded or run.
 */
export function replaceUnsupportedParts(html: string, markOf: (part: string) => string): string {
  if (!hasUnsupportedParts(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const part of body.querySelectorAll(UNSUPPORTED_PARTS)) {
    if (part.parentElement?.closest(UNSUPPORTED_PARTS)) continue;
    const mark = markOf(part.outerHTML);
    // If the replaced part wasn't inside another element, its replacement gets its own paragraph.
    part.outerHTML = part.parentElement === body ? `<p>${mark}</p>` : mark;
  }
  return body.innerHTML;
}
