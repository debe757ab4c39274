// @vitest-environment jsdom
import type { ChangeEvent } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { AttachmentThumbnails } from './AttachmentThumbnails';
import { addPickedFiles } from './addPickedFiles';
import { handleComposerPaste } from './handleComposerPaste';
import { makeAttachmentPreview } from './makeAttachmentPreview';

const drawThumbnail = vi.hoisted(() => vi.fn());
const getPathForFile = vi.hoisted(() => vi.fn());
vi.mock('./drawThumbnail', () => ({ drawThumbnail }));
vi.mock('../../foundation/platform/platform', async (original) => {
  const { platform } = await original<typeof import('../../foundation/platform/platform')>();
  return { platform: { ...platform, webUtils: { getPathForFile } } };
});

const MEGABYTE = 1_048_576;

function fileOf(name: string, { type = '', megabytes = 0.001 } = {}): File {
  const file = new File(['a'], name, { type });
  Object.defineProperty(file, 'size', { value: megabytes * MEGABYTE });
  return file;
}

let items: AttachmentItem[];
let options: Parameters<typeof handleComposerPaste>[2];
const added = () => items.map(({ type, fileObj }) => [type, fileObj.name]);

beforeEach(() => {
  items = [];
  options = {
    filesAllowed: true,
    onFilesRefused: vi.fn(),
    addMultimediaMsg: (item) => void items.push(item),
    checkAttachmentLimit: () => true,
    validateTarnisFiles: () => true,
    dialogue: vi.fn(),
  };
  drawThumbnail.mockReset();
  getPathForFile.mockReset().mockReturnValue('');
});

function pick(...files: File[]) {
  const target = { files, value: 'C:\\fakepath\\a' };
  addPickedFiles({ target } as unknown as ChangeEvent<HTMLInputElement>, options);
  return target.value;
}

test('adds picked images below the size limit as images, and all other files as files, in the right order', () => {
  const files = [fileOf('first.JPG', { megabytes: 3 }), fileOf('large.png', { megabytes: 12 }), fileOf('plan.pdf')];
  expect(pick(...files)).toBe('');
  expect(added()).toEqual([
    ['filePathImage', 'first.JPG'],
    ['filePathOther', 'large.png'],
    ['filePathOther', 'plan.pdf'],
  ]);
});

test('shows a thumbnail of an image, but not if the image is broken', async () => {
  pick(fileOf('fine.png'), fileOf('broken.gif'));
  drawThumbnail.mockRejectedValueOnce(new Error('not a picture')).mockResolvedValueOnce('data:image/png;base64,eA==');
  await pageForTest()(
    <AttachmentThumbnails items={items.toReversed()} onRemoveItem={() => {}} onOpenPreview={() => {}} />,
  );
  const tiles = [...document.querySelectorAll('li')].map((tile) =>
    tile.querySelector('button img')?.getAttribute('alt'),
  );
  expect(tiles).toEqual([undefined, 'fine.png']);
});

test('a click on an attached image, or on the button that removes it, leaves the focus in the message', async () => {
  pick(fileOf('fine.png'));
  drawThumbnail.mockResolvedValueOnce('data:image/png;base64,eA==');
  await pageForTest()(<AttachmentThumbnails items={items} onRemoveItem={() => {}} onOpenPreview={() => {}} />);
  const press = (button: Element) =>
    button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  expect([...document.querySelectorAll('button')].map(press)).toEqual([false, false]);
});

test('adds nothing if one of the picked files is refused', () => {
  expect(pick(fileOf('a.txt'), fileOf('a|b.txt'))).toBe('');
  options.checkAttachmentLimit = (count) => count < 2;
  pick(fileOf('a.txt'), fileOf('b.txt'));
  expect(items).toEqual([]);
});

interface Pasted {
  text?: string;
  html?: string;
  files?: File[];
}

function paste({ text = '', html = '', files = [] }: Pasted): boolean {
  const pasteText = vi.fn();
  const clipboardData = { files, types: [], getData: (type: string) => (type === 'text/plain' ? text : html) };
  const event = { clipboardData, preventDefault() {} } as unknown as ClipboardEvent;
  handleComposerPaste(event, pasteText, options);
  return pasteText.mock.calls.length > 0;
}

test('attaches a copied image, but pastes the text if the clipboard contains both', () => {
  const image = fileOf('image.png', { type: 'image/png' });
  expect(paste({ files: [image] })).toBe(false);
  expect(items).toMatchObject([{ type: 'clipboardImage', fileObj: { name: expect.stringMatching(/^\d+\.png$/) } }]);
  expect(paste({ files: [image], text: 'a table' })).toBe(true);
  expect(items).toHaveLength(1);
});

test('attaches an edited screenshot that was copied together with its link, unless the chat does not allow files', () => {
  const copied = { files: [fileOf('image.png', { type: 'image/png' })], text: 'https://acme.example/apps/recorder/7' };
  expect(paste(copied)).toBe(false);
  expect(items).toHaveLength(1);
  expect(paste({ ...copied, html: '<table><td>https://acme.example/apps/recorder/7</td></table>' })).toBe(true);
  options.filesAllowed = false;
  expect(paste(copied)).toBe(true);
  expect(items).toHaveLength(1);
});

test('asks the host only once for the path of a file', () => {
  const file = new File(['x'], 'plan.txt');
  getPathForFile.mockReturnValueOnce('/home/ada/plan.txt');
  expect([makeAttachmentPreview(file).path, makeAttachmentPreview(file).path]).toEqual(
    Array(2).fill('/home/ada/plan.txt'),
  );
});

test('attaches copied files from the disk, even if the clipboard also contains text', () => {
  getPathForFile.mockImplementation(({ name }: File) => `/home/ada/${name}`);
  expect(paste({ files: [fileOf('a.txt'), fileOf('~b'), fileOf('c.txt')], text: 'a.txt\nb' })).toBe(false);
  expect(added()).toEqual([
    ['filePathOther', 'a.txt'],
    ['filePathOther', 'c.txt'],
  ]);
});

test('refuses pasted files in a chat that does not allow files, but still accepts pasted text', () => {
  options.filesAllowed = false;
  paste({ files: [fileOf('image.png', { type: 'image/png' })] });
  expect(options.onFilesRefused).toHaveBeenCalledOnce();
  expect(paste({ text: 'words' })).toBe(true);
  expect(items).toEqual([]);
});
