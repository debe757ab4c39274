import { pathToFileURL } from 'node:url';
import { beforeEach, expect, it, vi } from 'vitest';
import { z } from 'zod';
import { hostFolder, mainPageUrl } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { BrowserWindow, ipcMain } from '../testing/fakeElectron';
import { fromMainPage, fromOwnPage, handlePageRequest, onPageMessage } from './pageMessages';

vi.mock('electron', () => import('../testing/fakeElectron'));

const main = new BrowserWindow();
const note = new BrowserWindow();
const other = new BrowserWindow();

const event = (win: BrowserWindow, frame: object = {}) => ({
  sender: win.webContents,
  senderFrame: { url: `${mainPageUrl()}#/home`, parent: null, ...frame },
});
const request = async (channel: string, ...values: unknown[]) =>
  ipcMain.requests.get(channel)?.(...(values as [unknown]));

beforeEach(() => {
  hostState.mainWindow = main as never;
  hostState.noteWindows = { isNoteWindow: (win: unknown) => win === note } as never;
});

it('by default, a channel accepts only valid messages from the main window’s own page', () => {
  const handler = vi.fn();
  onPageMessage('x', z.tuple([z.number(), z.unknown()]), handler);
  ipcMain.emit('x', event(main), 1);
  ipcMain.emit('x', event(main), 2, 'b', 'too much');
  ipcMain.emit('x', event(note), 3);
  ipcMain.emit('x', event(main, { url: 'https://elsewhere.example/app.html' }), 4);
  ipcMain.emit('x', event(main, { parent: {} }), 5);
  ipcMain.emit('x', { sender: main.webContents, senderFrame: null }, 6);
  ipcMain.emit('x', event(main), 'not a number');
  expect(handler.mock.calls.map(([, ...values]) => values)).toEqual([
    [1, undefined],
    [2, 'b'],
  ]);
});

it('a channel can also accept messages from other windows', async () => {
  handlePageRequest('main page', z.tuple([]), () => 'answer', { from: fromMainPage });
  handlePageRequest('own page', z.tuple([]), () => 'answer', { from: fromOwnPage });
  const sidePage = { url: pathToFileURL(`${hostFolder}/recording-bar/index.html`).href };
  const responses = ['main page', 'own page'].flatMap((channel) =>
    [event(note), event(other, sidePage), event(other, { url: 'file:///etc/evil.html' })].map((from) =>
      request(channel, from).catch((error) => error.message),
    ),
  );
  expect(await Promise.all(responses)).toEqual([
    ...['answer', 'main page: refused', 'main page: refused'],
    ...['answer', 'answer', 'own page: refused'],
  ]);
});

it('when a handler throws, the host keeps running and the page’s request is rejected', async () => {
  const fail = () => {
    throw new Error('broken');
  };
  onPageMessage('y', z.tuple([]), fail);
  handlePageRequest('z', z.tuple([]), fail);
  expect(() => ipcMain.emit('y', event(main))).not.toThrow();
  await expect(request('z', event(main))).rejects.toThrow('broken');
});
