import { type NativeImage, nativeImage } from '../app/nativeImage';
import { ClipboardSelection, type Contents } from './selection';

interface Data {
  text?: string;
  html?: string;
  rtf?: string;
  image?: NativeImage;
  bookmark?: string;
}

const selection = new ClipboardSelection();
const plainTypes = ['UTF8_STRING', 'text/plain;charset=utf-8', 'text/plain', 'STRING'];

const read = (...types: string[]): string => {
  const type = types.find((name) => selection.contents.has(name));
  return type ? (selection.contents.get(type) as Buffer).toString() : '';
};

function write({ text, html, rtf, image, bookmark }: Data): void {
  const contents: Contents = new Map();
  const plain = text ?? bookmark;
  if (plain !== undefined) for (const type of plainTypes) contents.set(type, Buffer.from(plain));
  if (html !== undefined) contents.set('text/html', Buffer.from(html));
  if (rtf !== undefined) contents.set('text/rtf', Buffer.from(rtf));
  if (image && !image.isEmpty()) contents.set('image/png', image.toPNG());
  selection.own(contents);
}

/** Starts to follow what other programs copy. */
export const startClipboard = (): Promise<void> => selection.start();

export const clipboard = {
  readText: (): string => read('UTF8_STRING', 'text/plain'),
  writeText: (text: string): void => write({ text }),
  readHTML: (): string => read('text/html'),
  writeHTML: (html: string): void => write({ html }),
  readRTF: (): string => read('text/rtf'),
  writeRTF: (rtf: string): void => write({ rtf }),
  readImage: (): NativeImage => nativeImage.createFromBuffer(selection.contents.get('image/png') ?? Buffer.alloc(0)),
  writeImage: (image: NativeImage): void => write({ image }),
  readBookmark: () => ({ title: '', url: read('UTF8_STRING') }),
  write,
  clear: (): void => selection.own(new Map()),
  availableFormats(): string[] {
    const named = selection.types.filter((type) => type.includes('/')).map((type) => type.replace(/;.*/, ''));
    return [...new Set(selection.types.includes('UTF8_STRING') ? ['text/plain', ...named] : named)];
  },
  has: (format: string): boolean => selection.types.includes(format),
  readBuffer: (format: string): Buffer => selection.contents.get(format) ?? Buffer.alloc(0),
  writeBuffer: (format: string, data: Buffer): void => selection.own(new Map([[format, data]])),
};
