import { type NativeImage, nativeImage } from '../app/nativeImage';
import { ClipboardSelection } from './selection';

interface Data {
  text?: string;
  html?: string;
  rtf?: string;
  image?: NativeImage;
  /** The title of the address that `text` is. */
  bookmark?: string;
}

const selection = new ClipboardSelection();
const plainTypes = ['UTF8_STRING', 'text/plain;charset=utf-8', 'text/plain', 'STRING'];
const BOOKMARK = 'text/x-moz-url';
/** Programs that aren't told take hypertext for Latin letters. */
const encodingMark = '<meta charset="utf-8">';

function decode(data: Buffer | null): string {
  const isWide = data?.[0] === 0xff && data[1] === 0xfe;
  return isWide ? data.subarray(2).toString('utf16le') : (data?.toString().replace(/\0$/, '') ?? '');
}

function write({ text, html, rtf, image, bookmark }: Data): void {
  const contents = new Map<string, Buffer>();
  if (text !== undefined) for (const type of plainTypes) contents.set(type, Buffer.from(text));
  if (html !== undefined) contents.set('text/html', Buffer.from(encodingMark + html));
  if (rtf !== undefined) contents.set('text/rtf', Buffer.from(rtf));
  if (bookmark !== undefined) contents.set(BOOKMARK, Buffer.from(`${text ?? ''}\n${bookmark}`, 'utf16le'));
  if (image && !image.isEmpty()) contents.set('image/png', image.toPNG());
  selection.own(contents);
}

export const clipboard = {
  write,
  writeText: (text: string): void => write({ text }),
  writeHTML: (html: string): void => write({ html }),
  writeRTF: (rtf: string): void => write({ rtf }),
  writeImage: (image: NativeImage): void => write({ image }),
  /** Also for lists of files: their addresses as "text/uri-list". */
  writeBuffer: (format: string, data: Buffer): void => selection.own(new Map([[format, data]])),
  clear: (): void => selection.own(new Map()),

  readText: (): string => decode(selection.read(...plainTypes)),
  readHTML: (): string => decode(selection.read('text/html')).replace(/^<meta charset=["']?utf-8["']?>/i, ''),
  readRTF: (): string => decode(selection.read('text/rtf', 'application/rtf')),
  readImage: (): NativeImage =>
    nativeImage.createFromBuffer(selection.read('image/png', 'image/jpeg') ?? Buffer.alloc(0)),
  readBookmark(): { title: string; url: string } {
    const [url = '', title = ''] = (selection.read(BOOKMARK)?.toString('utf16le') ?? '').split('\n');
    return { title, url };
  },
  read: (format: string): string => decode(selection.read(format)),
  readBuffer: (format: string): Buffer => selection.read(format) ?? Buffer.alloc(0),

  availableFormats(): string[] {
    const types = selection.types().map((type) => (plainTypes.includes(type) ? 'text/plain' : type));
    return [...new Set(types.filter((type) => type.includes('/')))];
  },
  has: (format: string): boolean => clipboard.availableFormats().includes(format),
};
