import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';

const PILLS = /<kv-mention\b[^>]*>[\s\S]*?<\/kv-mention>/g;
const BLANK = ' ';

/** A mention stands apart from the words beside it, or the markup would run into them; marks have to touch it. */
function setApart(html: string): string {
  return html.replace(PILLS, (pill, start: number) => {
    const before = html.slice(0, start);
    const after = html.slice(start + pill.length);
    const isApartBefore = before === '' || /[ >*_~]$|&nbsp;$/.test(before);
    const isApartAfter = after === '' || /^[ *_~]|^&nbsp;/.test(after);
    return `${isApartBefore ? '' : BLANK}${pill}${isApartAfter ? '' : BLANK}`;
  });
}

/** The message that an input's HTML stands for, with its mentions in markup. */
export const extractMentionsAndText = (html: string): string => editorHtmlToMarkup(setApart(html)).body;
