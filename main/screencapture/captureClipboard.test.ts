/*
 * Runs the copy, release and read functions against a clipboard held in memory. The fake clipboard
 * methods and the tests share `items`, so a test can set the content directly and see what was
 * written. The hash and the page IDs that captureClipboard.ts remembers are not reset between
 * tests.
 */
import { ClipboardItem, clipboard, nativeImage } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { clipboardHasFiles, clipboardHasText, readClipboardImage } from '../clipboard/clipboardService';
import { addClipboardOwner, copyCaptureToClipboard as copyFrom, onCopyLinkSaved } from './captureClipboard';

let items: ClipboardItem[] = [];

// `clipboard` starts as an empty object, which beforeEach fills. The other empty objects only let
// the imported modules load.
vi.mock('electron', async () => {
  const { nativeImage } = await import('../../desktop/app/nativeImage');
  const { ClipboardItem } = await import('../../desktop/x11/clipboard');
  return { nativeImage, ClipboardItem, ipcMain: {}, app: {}, BrowserWindow: {}, clipboard: {} };
});

const EDITOR = 7;
const copyCaptureToClipboard = (request: Parameters<typeof copyFrom>[0]) => copyFrom(request, EDITOR);
/**
 * The buffer has 4 * 64 = 256 bytes of one value. The hash takes one byte in 1013, so for so small
 * an image only the first counts, and different captures need different greys.
 */
const greyImage = (grey: number) => nativeImage.createFromBitmap(Buffer.alloc(4 * 64, grey), { width: 8, height: 8 });
/**
 * Replaces the content as another program would, without changing the remembered hash or owners.
 */
const put = (content: Record<string, string | Blob>) => {
  items = [new ClipboardItem(content)];
};
const png = (grey: number) => new Blob([new Uint8Array(greyImage(grey).toPNG())], { type: 'image/png' });

// Also puts back the methods that the test of an unreadable clipboard replaces.
beforeEach(() => {
  items = [];
  Object.assign(clipboard, {
    read: async () => items,
    write: async (written: ClipboardItem[]) => {
      items = written;
    },
    clear: () => {
      items = [];
    },
    readText: async () => '',
    has: async (type: string) => items.some((item) => item.types.includes(type)),
  });
});

test('a closing editor updates its own capture on the clipboard, but does not replace anything else there', async () => {
  const marked = { dataUrl: greyImage(90).toDataURL(), onlyIfCaptureStillOnClipboard: true };
  // Refused because this page hasn't copied anything yet, so it isn't an owner.
  expect(await copyCaptureToClipboard(marked)).toEqual({ written: false });
  await copyCaptureToClipboard({ dataUrl: greyImage(10).toDataURL() });
  expect(await copyCaptureToClipboard(marked)).toEqual({ written: true });
  // The editor is still an owner here, but the hash of grey 200 differs from that of grey 90.
  put({ 'image/png': png(200) });
  expect(await copyCaptureToClipboard(marked)).toEqual({ written: false });
  put({ 'text/plain': 'copied since' });
  expect(await copyCaptureToClipboard(marked)).toEqual({ written: false });
  expect(items[0]?.types).toEqual(['text/plain']);
});

test('an editor does not overwrite a newer capture on the clipboard', async () => {
  const [MAIN, FIRST, SECOND] = [1, 2, 3];
  await copyFrom({ dataUrl: greyImage(10).toDataURL() }, MAIN);
  addClipboardOwner(FIRST);
  // This copy clears the owners {1, 2} and leaves {1}. FIRST is therefore refused below, although
  // the clipboard still holds a capture of the host.
  await copyFrom({ dataUrl: greyImage(20).toDataURL() }, MAIN);
  addClipboardOwner(SECOND);
  const marked = { dataUrl: greyImage(90).toDataURL(), onlyIfCaptureStillOnClipboard: true };
  expect(await copyFrom(marked, FIRST)).toEqual({ written: false });
  expect(await copyFrom(marked, SECOND)).toEqual({ written: true });
});

test('saving a capture to copy its link removes the capture from the clipboard, but no other content', async () => {
  await copyCaptureToClipboard({ dataUrl: greyImage(10).toDataURL() });
  await onCopyLinkSaved();
  expect(items).toEqual([]);
  // These are the same pixels as in the capture above. They stay because the first call has
  // already forgotten the hash.
  put({ 'image/png': png(10) });
  await onCopyLinkSaved();
  expect(items).toHaveLength(1);
});

test('if the clipboard contains several items, the first valid image is read', async () => {
  items = [
    new ClipboardItem({ 'text/plain': 'a text' }),
    new ClipboardItem({ 'image/png': new Blob(['broken']) }),
    new ClipboardItem({ 'image/png': png(60) }),
  ];
  expect((await readClipboardImage()).getSize()).toEqual({ width: 8, height: 8 });
});

test('an unreadable clipboard counts as empty', async () => {
  const fail = () => Promise.reject(new Error('busy'));
  Object.assign(clipboard, { read: fail, readText: fail, has: fail });
  expect((await readClipboardImage()).isEmpty()).toBe(true);
  expect([await clipboardHasText(), await clipboardHasFiles()]).toEqual([false, false]);
});

test('copying an empty image to the clipboard causes an error', async () => {
  await expect(copyCaptureToClipboard({ dataUrl: 'data:image/png;base64,AAAA' })).rejects.toThrow('is empty');
});
