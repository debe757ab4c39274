/**
 * Walks the parsed HTML depth first and appends to one shared string, where block elements start
 * and end lines and table cells are separated by tabs.
 */
const IGNORED = new Set('HEAD SCRIPT STYLE TITLE TEMPLATE NOSCRIPT'.split(' '));
const BLOCKS = new Set('P DIV LI UL OL H1 H2 H3 H4 H5 H6 BLOCKQUOTE SECTION ARTICLE TABLE TR PRE'.split(' '));

/** Returns the text of HTML, for a clipboard without plain text. */
export function pastedHtmlText(html: string): string {
  let text = '';
  const startLine = () => {
    // The newline check below keeps nested blocks, such as an LI in a UL, from adding empty lines.
    text = text.replace(/ $/, '');
    if (text && !text.endsWith('\n')) text += '\n';
  };
  const read = (parent: Node, isWritten: boolean): void => {
    for (const node of parent.childNodes) {
      const tag = node.nodeName.toUpperCase();
      if (node.nodeType === Node.TEXT_NODE) {
        const written = node.nodeValue ?? '';
        const folded = written.replace(/[ \t\r\n]+/g, ' ');
        // Outside PRE, a space at the start or after other whitespace is dropped, so "a " followed
        // by " b" gives "a b".
        text += isWritten ? written : /(?:^|\s)$/.test(text) ? folded.trimStart() : folded;
      } else if (tag === 'BR') text += '\n';
      else if (!IGNORED.has(tag)) {
        if (BLOCKS.has(tag)) startLine();
        if ((tag === 'TD' || tag === 'TH') && node.previousSibling) text += '\t';
        read(node, isWritten || tag === 'PRE');
        if (BLOCKS.has(tag)) startLine();
      }
    }
  };
  if (html && typeof DOMParser !== 'undefined') read(new DOMParser().parseFromString(html, 'text/html').body, false);
  return text.trim();
}
