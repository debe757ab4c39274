/*
 * Translates between clipboard items with MIME types and the named byte buffers of an X11
 * selection. Writing turns each type of an item into one or more name and data pairs, then hands
 * them all over in a single `own` call. Reading lists the offered names, folds the plain text
 * names into one type and decodes each type's data.
 */
import { ClipboardSelection } from './selection';

interface Bookmark {
  title: string;
  url: string;
}

type Content = string | Blob | Bookmark;

const selection = new ClipboardSelection();
const TEXT = 'text/plain';
const plainTypes = ['UTF8_STRING', 'text/plain;charset=utf-8', TEXT, 'STRING'];
const BOOKMARK_TYPE = 'text/x-moz-url';
const RAW = /^electron application\/osclipboard;format="(.*)"$/;
/** Marks HTML as UTF-8. Without this tag, some programs would show special characters wrongly. */
const encodingMark = '<meta charset="utf-8">';

export class ClipboardItem {
  /**
   * A value may still be a promise; it is awaited only in `getType`.
   */
  readonly #contents: Record<string, Content | Promise<Content>>;

  constructor(contents: Record<string, Content | Promise<Content>>) {
    this.#contents = contents;
  }

  get types(): string[] {
    return Object.keys(this.#contents);
  }

  async getType(type: string): Promise<Blob | Bookmark> {
    const content = await this.#contents[type];
    if (content === undefined) throw new Error(`The clipboard has no ${type}`);
    return typeof content === 'string' ? new Blob([content], { type }) : content;
  }
}

/**
 * Returns the X11 name of a clipboard format. Removes the text that Electron puts around the names of custom formats.
 */
const nameOf = (type: string): string => RAW.exec(type)?.[1] ?? type;

function decode(data: Buffer): string {
  // The bytes FF FE mark UTF-16LE and are cut off. Other data is read as UTF-8 and loses one
  // trailing NUL, which some programs append.
  const isWide = data[0] === 0xff && data[1] === 0xfe;
  return isWide ? data.subarray(2).toString('utf16le') : data.toString().replace(/\0$/, '');
}

async function entriesOf(item: ClipboardItem, type: string): Promise<[string, Buffer][]> {
  const content = await item.getType(type);
  if (!(content instanceof Blob)) {
    return [[BOOKMARK_TYPE, Buffer.from(`${content.url}\n${content.title}`, 'utf16le')]];
  }
  const data = Buffer.from(await content.arrayBuffer());
  // The same bytes are offered under all four names, because programs differ in which one they
  // request.
  if (type === TEXT) return plainTypes.map((name) => [name, data]);
  return [[nameOf(type), type === 'text/html' ? Buffer.concat([Buffer.from(encodingMark), data]) : data]];
}

function readItem(type: string): Content {
  if (type === TEXT) return decode(selection.read(...plainTypes) ?? Buffer.alloc(0));
  const data = selection.read(type) ?? Buffer.alloc(0);
  // Removes the tag that `entriesOf` adds, so HTML copied and pasted within the app comes back
  // unchanged.
  if (type === 'text/html') return decode(data).replace(/^<meta charset=["']?utf-8["']?>/i, '');
  return new Blob([new Uint8Array(data)], { type });
}

function types(): string[] {
  const offered = selection.types().map((type) => (plainTypes.includes(type) ? TEXT : type));
  // Names without a slash are X11's own and are dropped. For example, UTF8_STRING, STRING, TARGETS
  // and text/html become text/plain and text/html.
  return [...new Set(offered.filter((type) => type.includes('/')))];
}

export const clipboard = {
  clear: (): void => selection.own(new Map()),
  has: async (type: string): Promise<boolean> => types().includes(nameOf(type)),
  readText: async (): Promise<string> => readItem(TEXT) as string,
  writeText: (text: string): Promise<void> => clipboard.write([new ClipboardItem({ [TEXT]: text })]),

  async read(): Promise<ClipboardItem[]> {
    const offered = types();
    return offered.length > 0 ? [new ClipboardItem(Object.fromEntries(offered.map((t) => [t, readItem(t)])))] : [];
  },

  async write(items: readonly ClipboardItem[]): Promise<void> {
    // All contents are resolved before `own`, so if one promise rejects, the clipboard keeps what
    // it had. When two items share a type, the later one wins.
    const entries = await Promise.all(items.flatMap((item) => item.types.map((type) => entriesOf(item, type))));
    selection.own(new Map(entries.flat()));
  },
};
