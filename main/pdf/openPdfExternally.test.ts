import { existsSync, mkdirSync, mkdtempSync, readFileSync, statSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { expect, it, vi } from 'vitest';

vi.mock('electron', () => ({ app: {}, shell: {}, ipcMain: {} }));

import { openPdfExternally } from './openPdfExternally';

const tempRoot = mkdtempSync(join(tmpdir(), 'pdf-test-'));
const pdf = (before = 0) => Buffer.from(`${' '.repeat(before)}%PDF-1.7`);

it.each([
  ['Quarterly.PDF', 'Quarterly.pdf'],
  ['.pdf', 'document.pdf'],
  ['reports/q1.pdf', 'q1.pdf'],
  ['../..', 'document.pdf'],
  [undefined, 'document.pdf'],
])('the PDF with the name %s is opened as %s, and is read-only', async (name, expected) => {
  const openPath = vi.fn(async (_path: string) => '');
  await openPdfExternally({ name, bytes: pdf() }, { tempRoot, openPath });
  const path = openPath.mock.calls[0]?.[0] as string;
  expect([basename(path), readFileSync(path, 'utf8')]).toEqual([expected, '%PDF-1.7']);
  expect(statSync(path).mode & 0o222).toBe(0);
});

it.each([
  [new Uint8Array(), 'no file'],
  ['%PDF-', 'no file'],
  [pdf(1020), 'not a PDF'],
])('data that is not a PDF is not opened', async (bytes, reason) => {
  await expect(openPdfExternally({ bytes }, { tempRoot })).rejects.toThrow(`pdf:openExternally: ${reason}`);
});

it('opening a PDF deletes temporary PDFs that are more than a day old, and fails if the system can’t open the file', async () => {
  const [old, recent] = ['pdf-old', 'pdf-recent'].map((name) => join(tempRoot, name)) as [string, string];
  for (const folder of [old, recent]) mkdirSync(folder);
  const twoDaysAgo = new Date(Date.now() - 172_800_000);
  utimesSync(old, twoDaysAgo, twoDaysAgo);
  const openPath = async () => 'no program';
  await expect(openPdfExternally({ bytes: pdf(1019) }, { tempRoot, openPath })).rejects.toThrow('no program');
  expect([existsSync(old), existsSync(recent)]).toEqual([false, true]);
});
