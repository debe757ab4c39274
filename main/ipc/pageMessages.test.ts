import { beforeEach, expect, it, vi } from 'vitest';
import { z } from 'zod';

const ipc = vi.hoisted(() => ({
  listeners: new Map<string, (...values: unknown[]) => unknown>(),
  owned: new Set<unknown>(),
}));
vi.mock('electron', () => ({
  app: { getPath: () => '/tmp' },
  ipcMain: {
    on: (channel: string, listener: () => void) => ipc.listeners.set(channel, listener),
    handle: (channel: string, listener: () => void) => ipc.listeners.set(channel, listener),
  },
  BrowserWindow: { fromWebContents: (page: unknown) => (ipc.owned.has(page) ? { page } : null) },
}));

import { mainPageUrl } from '../startup/hostPaths';
import { hostState } from '../startup/hostState';
import { fromMainPage, handlePageRequest, onPageMessage } from './pageMessages';

const mainPage = { name: 'main page' };
const notePage = { name: 'note page' };
const event = (sender: object, frame: object = {}) => ({
  sender,
  senderFrame: { url: `${mainPageUrl()}#/home`, parent: null, ...frame },
});
const send = (channel: string, ...values: unknown[]) => ipc.listeners.get(channel)?.(...values);

beforeEach(() => {
  hostState.mainWindow = { webContents: mainPage } as never;
  ipc.owned = new Set([mainPage, notePage]);
  hostState.noteWindows = { isNoteWindow: (win: object) => (win as { page: object }).page === notePage } as never;
});

it('hears the main window’s own page alone', async () => {
  const handler = vi.fn();
  onPageMessage('x', z.tuple([z.number()]), handler);
  await send('x', event(mainPage), 1, 'too much');
  await send('x', event(notePage), 2);
  await send('x', event(mainPage, { url: 'https://elsewhere.example/app.html' }), 3);
  await send('x', event(mainPage, { parent: {} }), 4);
  await send('x', { sender: mainPage, senderFrame: null }, 5);
  await send('x', event(mainPage), 'not a number');
  expect(handler.mock.calls.map(([, value]) => value)).toEqual([1]);
});

it('hears note windows where a channel allows them', async () => {
  handlePageRequest('y', z.tuple([]), () => 'answer', { from: fromMainPage });
  expect(await send('y', event(notePage))).toBe('answer');
  expect(() => send('y', event({ name: 'a foreign page' }))).toThrow('y: refused');
});

it('goes on after a handler that fails', async () => {
  onPageMessage('z', z.tuple([]), () => {
    throw new Error('broken');
  });
  await expect(send('z', event(mainPage))).resolves.toBeUndefined();
});
