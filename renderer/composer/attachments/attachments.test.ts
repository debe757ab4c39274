// @vitest-environment jsdom
import type { ChangeEvent } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { AttachmentItem } from '../../server/chatAdapters/records';
import { addPickedFiles } from './addPickedFiles';
import { submitWithFiles } from './filesArriving';
import { handleComposerPaste } from './handleComposerPaste';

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
  drawThumbnail.mockReset().mockResolvedValue('data:image/png;base64,eA==');
  getPathForFile.mockReset().mockReturnValue('');
});

async function pick(...files: File[]) {
  const target = { files, value: 'C:\\fakepath\\a' };
  await addPickedFiles({ target } as unknown as ChangeEvent<HTMLInputElement>, options);
  return target.value;
}

test('draws pictures that are not too large, and takes all others as files, in their order', async () => {
  drawThumbnail.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 20, 'data:slow')));
  const files = [
    fileOf('first.JPG', { megabytes: 3 }),
    fileOf('large.png', { megabytes: 12 }),
    fileOf('plan.pdf'),
    fileOf('broken.gif'),
  ];
  drawThumbnail.mockRejectedValueOnce(new Error('not a picture'));
  expect(await pick(...files)).toBe('');
  expect(added()).toEqual([
    ['filePathImage', 'first.JPG'],
    ['filePathOther', 'large.png'],
    ['filePathOther', 'plan.pdf'],
    ['filePathOther', 'broken.gif'],
  ]);
});

test('adds nothing when one of the picked files is refused', async () => {
  expect(await pick(fileOf('a.txt'), fileOf('a|b.txt'))).toBe('');
  options.checkAttachmentLimit = (count) => count < 2;
  await pick(fileOf('a.txt'), fileOf('b.txt'));
  expect(items).toEqual([]);
});

interface Pasted {
  text?: string;
  files?: File[];
}

async function paste({ text = '', files = [] }: Pasted): Promise<boolean> {
  const pasteText = vi.fn();
  const clipboardData = { files, types: [], getData: (type: string) => (type === 'text/plain' ? text : '') };
  const event = { clipboardData, preventDefault() {} } as unknown as ClipboardEvent;
  await handleComposerPaste(event, pasteText, options);
  return pasteText.mock.calls.length > 0;
}

test('attaches a copied picture, and pastes text that has a picture of itself beside it', async () => {
  const picture = fileOf('image.png', { type: 'image/png' });
  expect(await paste({ files: [picture] })).toBe(false);
  expect(items).toMatchObject([{ type: 'clipboardImage', fileObj: { name: expect.stringMatching(/^\d+\.png$/) } }]);
  expect(await paste({ files: [picture], text: 'a table' })).toBe(true);
  expect(items).toHaveLength(1);
  drawThumbnail.mockRejectedValueOnce(new Error('not a picture'));
  await paste({ files: [picture] });
  expect(items).toHaveLength(2);
});

test('Enter right after a paste waits for the picture, and sends once', async () => {
  const submit = vi.fn(() => items.length);
  const [box, other] = [document.createElement('div'), document.createElement('div')];
  document.body.append(box, other);
  drawThumbnail.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 20, 'data:slow')));
  const pasting = paste({ files: [fileOf('image.png', { type: 'image/png' })] });
  submitWithFiles(box, submit);
  submitWithFiles(box, submit);
  expect(submit).not.toHaveBeenCalled();
  await pasting;
  await vi.waitFor(() => expect(submit.mock.results).toMatchObject([{ value: 1 }]));

  const pastingNext = paste({ files: [fileOf('image.png', { type: 'image/png' })] });
  submitWithFiles(other, submit);
  other.dataset.draft = 'of another chat';
  await pastingNext;
  await new Promise((resolve) => setTimeout(resolve));
  expect(submit).toHaveBeenCalledOnce();
});

test('attaches files from the disk, whatever text comes with them', async () => {
  getPathForFile.mockImplementation(({ name }: File) => `/home/ada/${name}`);
  expect(await paste({ files: [fileOf('a.txt'), fileOf('~b'), fileOf('c.txt')], text: 'a.txt\nb' })).toBe(false);
  expect(added()).toEqual([
    ['filePathOther', 'a.txt'],
    ['filePathOther', 'c.txt'],
  ]);
});

test('refuses files where there are none, but not text', async () => {
  options.filesAllowed = false;
  await paste({ files: [fileOf('image.png', { type: 'image/png' })] });
  expect(options.onFilesRefused).toHaveBeenCalledOnce();
  expect(await paste({ text: 'words' })).toBe(true);
  expect(items).toEqual([]);
});
