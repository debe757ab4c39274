import { AFTER_SIGN } from '../../foundation/messageText/emphasis';
import { readSpans, type Span } from './readSpans';

export type SimpleBlock =
  | { kind: 'text' | 'quote'; spans: Span[] }
  | { kind: 'heading'; level: number; spans: Span[] }
  /** `start` is the number of the first item. Null for a list with bullets. */
  | { kind: 'list'; start: number | null; items: Span[][] }
  | { kind: 'code'; language: string; text: string };

/** Consecutive lines of one paragraph, quote or list. Their text isn't parsed yet. */
interface Lines {
  kind: 'text' | 'quote' | 'list';
  /** The bullet of a list, or the character after its numbers, for example ")". If it changes, a new list begins. */
  mark?: string;
  start?: number | null;
  lines: string[];
}

const FENCE = /^```([\w+#.-]*)$/;
const HEADING = /^(#{1,6}) ([^\s#](?:.*[^\s#])?)$/;
const ITEM = /^(?:([-*])|(\d{1,9})([.)])) (\S.*)$/;
const QUOTE = new RegExp(String.raw`^>(?!${AFTER_SIGN}) ?(\S.*)$`);
/** Matches lines that may begin with markdown, for example with a bullet. */
const BLOCK = /^(?:\s|#{1,6}(?:\s|$)|>|[-+*](?:\s|$)|\d+[.)](?:\s|$)|`{3}|~{3}|[-=:|][-=:| \t]*$)/;

class SimpleReader {
  readonly blocks: SimpleBlock[] = [];
  private open: Lines | null = null;
  /**
   * The bullet of the last list, if an empty line follows. Another item with this bullet would continue the list, which
   * only the markdown library can handle.
   */
  private markAbove: string | undefined;

  /** Ends the current paragraph, quote or list. Returns false when the text needs the markdown library. */
  private close(): boolean {
    const { open } = this;
    this.open = null;
    if (!open) return true;
    if (open.kind !== 'list') {
      const spans = readSpans(open.lines.join('\n'));
      if (spans) this.blocks.push({ kind: open.kind, spans });
      return spans !== null;
    }
    const items = open.lines.map(readSpans);
    if (items.includes(null)) return false;
    this.blocks.push({ kind: 'list', start: open.start ?? null, items: items as Span[][] });
    return true;
  }

  private add(kind: Lines['kind'], line: string, more: Partial<Lines> = {}): boolean {
    if (BLOCK.test(line)) return false;
    if (this.open?.kind === kind && this.open.mark === more.mark) {
      this.open.lines.push(line);
      return true;
    }
    if (!this.close()) return false;
    this.open = { kind, lines: [line], ...more };
    return true;
  }

  private addItem([, bullet, digits, delimiter, text = '']: RegExpMatchArray): boolean {
    const start = digits ? Number(digits) : null;
    const mark = bullet ?? delimiter;
    // Directly below a paragraph, a line such as "2. Tea" doesn't begin a list. Such cases are left to the markdown
    // library.
    if (mark === this.markAbove || (this.open?.kind === 'text' && start !== null && start !== 1)) return false;
    this.markAbove = undefined;
    // Only the markdown library keeps the numbers of "24. December" and "3. January".
    const { open } = this;
    if (open?.start && open.mark === mark && start !== open.start + open.lines.length) return false;
    return this.add('list', text, { mark, start });
  }

  addBlock(block: SimpleBlock): boolean {
    this.markAbove = undefined;
    if (!this.close()) return false;
    this.blocks.push(block);
    return true;
  }

  addLine(line: string): boolean {
    if (!line) {
      this.markAbove = this.open?.mark ?? this.markAbove;
      return this.close();
    }
    const item = line.match(ITEM);
    if (item) return this.addItem(item);
    this.markAbove = undefined;
    const quoted = line.match(QUOTE)?.[1];
    if (quoted) return this.add('quote', quoted);
    const [, marks = '', title = ''] = line.match(HEADING) ?? [];
    const spans = title ? readSpans(title) : null;
    if (spans) return this.addBlock({ kind: 'heading', level: marks.length, spans });
    // A line of text directly below a list or quote belongs to that list or quote. Only the markdown library can handle
    // this.
    return (!this.open || this.open.kind === 'text') && this.add('text', line);
  }

  end = (): boolean => this.close();
}

/**
 * Parses paragraphs, flat lists, quotes, headings and code, which covers most formatted messages. Null when a text
 * contains anything else. It then needs the markdown library, which is many times slower.
 */
export function readSimpleMarkdown(text: string): SimpleBlock[] | null {
  const lines = text.split('\n').map((line) => line.trimEnd());
  const reader = new SimpleReader();
  for (let at = 0; at < lines.length; at += 1) {
    const line = lines[at] as string;
    const language = line.match(FENCE)?.[1];
    if (language === undefined) {
      if (!reader.addLine(line)) return null;
      continue;
    }
    const end = lines.findIndex((other, place) => place > at && other.startsWith('```'));
    if (lines[end] !== '```') return null;
    const code = text.split('\n').slice(at + 1, end);
    if (!reader.addBlock({ kind: 'code', language, text: code.join('\n') })) return null;
    at = end;
  }
  return reader.end() ? reader.blocks : null;
}
