import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';

const PILLS = /<kv-mention\b[^>]*>[\s\S]*?<\/kv-mention>/g;
const BLANK = ' ';

/**
 * Adds spaces around mentions, because their markup would otherwise run into the next word. No space is added next to
 * marks such as **, which only work directly beside the text.
 */
function setApart(html: string): string {
  return html.replace(PILLS, (pill, start: number) => {
    const before = html.slice(0, start);
    const after = html.slice(start + pill.length);
    const isApartBefore = before === '' || /[ >*_~]$|&nbsp;$/.test(before);
    const isApartAfter = after === '' || /^[ *_~]|^&nbsp;/.test(after);
    return `${isApartBefore ? '' : BLANK}${pill}${isApartAfter ? '' : BLANK}`;
  });
}

/** Converts an input's HTML to the text of a message, in which mentions look like @[Ana](mention:7). */
export const extractMentionsAndText = (html: string): string => editorHtmlToMarkup(setApart(html)).body;
