import { escapeHtmlText } from '../../foundation/messageText/editorHtml';
import { AFTER_SIGN } from '../../foundation/messageText/emphasis';

/** Marks in a message, for example ** for bold, and the HTML tags for them. */
const marks: ReadonlyArray<readonly [marker: RegExp, tag: string]> = [
  [/\*\*(?=\S)([^\n]*?\S)\*\*/g, 'b'],
  [/~~(?=\S)([^\n]*?\S)~~/g, 's'],
  [/(?<![\p{L}\p{N}_])_(?=\S)([^\n]*?\S)_(?![\p{L}\p{N}_])/gu, 'i'],
];

/** Code, links and URLs, in which marks such as ** are normal characters. */
const LITERAL = /`([^`\n]+)`|\[([^\]\n]+)\]\((https?:\/\/[^\s()]+)\)|https?:\/\/[^\s*~`<>]+/g;

function inlineHtml(text: string): string {
  const literals: string[] = [];
  const apart = text.replace(/\0/g, '').replace(LITERAL, (found, code?: string, words?: string, address?: string) => {
    if (code) literals.push(`<code>${escapeHtmlText(code)}</code>`);
    else if (address) literals.push(`<a href="${escapeHtmlText(address)}">${escapeHtmlText(words)}</a>`);
    else literals.push(escapeHtmlText(found));
    return '\0';
  });
  const marked = marks.reduce(
    (html, [marker, tag]) => html.replace(marker, `<${tag}>$1</${tag}>`),
    escapeHtmlText(apart),
  );
  return marked.replace(/\0/g, () => literals.shift() ?? '');
}

const FENCE = /^\s*```/;
const ITEM = /^(\s*)(?:[-*+]|(\d{1,9})[.)])\s+(\S.*)$/;
const QUOTE = new RegExp(String.raw`^>(?!${AFTER_SIGN})\s?(.*)$`);

interface OpenList {
  indent: number;
  tag: 'ul' | 'ol';
  /** The number that other programs give to the next item. */
  next: number;
}

class HtmlWriter {
  private html = '';
  private readonly lists: OpenList[] = [];
  /** Lines that are not converted yet. Either all of them belong to a quote, or none. */
  private lines: string[] = [];
  private isQuote = false;

  private endText(): void {
    const text = this.lines.map(inlineHtml).join('<br>');
    if (this.lines.length > 0) this.html += this.isQuote ? `<blockquote>${text}</blockquote>` : text;
    this.lines = [];
  }

  private endLists(indent = -1): void {
    while ((this.lists.at(-1)?.indent ?? -1) > indent) this.html += `</li></${this.lists.pop()?.tag}>`;
  }

  private addItem(indent: number, number: string | undefined, text: string): void {
    this.endText();
    this.endLists(indent);
    const tag = number ? 'ol' : 'ul';
    const own = Number(number ?? 1);
    let list = this.lists.at(-1);
    if (list?.indent === indent && list.tag === tag) this.html += '</li>';
    else {
      if (list?.indent === indent) this.endLists(indent - 1);
      list = { indent, tag, next: own };
      this.lists.push(list);
      this.html += own === 1 ? `<${tag}>` : `<ol start="${own}">`;
    }
    // If all items begin with "1.", they are counted.
    const isCounted = !number || own === list.next || (own === 1 && list.next === 2);
    this.html += `<li${isCounted ? '' : ` value="${own}"`}>${inlineHtml(text)}`;
    list.next = own + 1;
  }

  addLine(line: string): void {
    const [isItem, blanks = '', number, text = ''] = ITEM.exec(line) ?? [];
    if (isItem) {
      this.addItem(blanks.length, number, text);
      return;
    }
    if (this.lists.length > 0) {
      // An empty line doesn't end a list, and an indented line continues the list item.
      if (!line.trim()) return;
      if (/^\s{2}/.test(line)) {
        this.html += `<br>${inlineHtml(line.trim())}`;
        return;
      }
    }
    this.endLists();
    const quoted = QUOTE.exec(line)?.[1];
    if (this.isQuote !== (quoted !== undefined)) this.endText();
    this.isQuote = quoted !== undefined;
    this.lines.push(quoted ?? line);
  }

  addCode(lines: readonly string[]): void {
    this.end();
    this.html += `<pre><code>${escapeHtmlText(lines.join('\n'))}</code></pre>`;
  }

  end(): string {
    this.endText();
    this.endLists();
    return this.html;
  }
}

/** Converts copied text to HTML for other programs. Marks such as ** become formatting. */
export function writtenTextToHtml(text: string): string {
  const writer = new HtmlWriter();
  const lines = text.split('\n');
  for (let at = 0; at < lines.length; at += 1) {
    const line = lines[at] as string;
    const end = FENCE.test(line) ? lines.findIndex((other, place) => place > at && FENCE.test(other)) : -1;
    if (end < 0) writer.addLine(line);
    else {
      writer.addCode(lines.slice(at + 1, end));
      at = end;
    }
  }
  return writer.end();
}
