import { ClipboardItem, clipboard, type NativeImage, nativeImage } from 'electron';
import { messageOf } from '../../common/messageOf';
import { hostLog } from '../hostLog';

const PNG = 'image/png';
/** Clipboard formats of copied files on Linux, macOS and Windows. */
const fileFormats = [
  'text/uri-list',
  'electron application/osclipboard;format="public.file-url"',
  'electron application/osclipboard;format="FileNameW"',
];

/** Returns `fallback` when the clipboard can't be read. */
async function readOr<Result>(operation: string, fallback: Result, read: () => Promise<Result>): Promise<Result> {
  try {
    return await read();
  } catch (error) {
    const message = messageOf(error);
    hostLog.warn(`[clipboardService] ${operation}: ${message}`);
    return fallback;
  }
}

async function imageOf(item: ClipboardItem): Promise<NativeImage | null> {
  const type = item.types.find((each) => each.startsWith('image/'));
  const content = type && (await item.getType(type));
  if (!(content instanceof Blob)) return null;
  const image = nativeImage.createFromBuffer(Buffer.from(await content.arrayBuffer()));
  return image.isEmpty() ? null : image;
}

/** Returns the first image on the clipboard. Empty when there is none. */
export function readClipboardImage(): Promise<NativeImage> {
  return readOr('readClipboardImage', nativeImage.createEmpty(), async () => {
    for (const item of await clipboard.read()) {
      const image = await imageOf(item);
      if (image) return image;
    }
    return nativeImage.createEmpty();
  });
}

/**
 * Writes the image and its text as a single item, so that the program in which the user pastes it can choose between
 * them.
 */
export async function writeClipboardImage(image: NativeImage, text?: string): Promise<void> {
  const png = new Blob([new Uint8Array(image.toPNG())], { type: PNG });
  await clipboard.write([new ClipboardItem({ [PNG]: png, ...(text !== undefined && { 'text/plain': text }) })]);
}

export function clearClipboard(): void {
  clipboard.clear();
}

export const clipboardHasText = (): Promise<boolean> =>
  readOr('clipboardHasText', false, async () => (await clipboard.readText()) !== '');

export const clipboardHasFiles = (): Promise<boolean> =>
  readOr('clipboardHasFiles', false, async () =>
    (await Promise.all(fileFormats.map((format) => clipboard.has(format)))).includes(true),
  );
