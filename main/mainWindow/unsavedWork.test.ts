/*
 * Checks that unsaved work on the main page holds back a quit or a tray sign-out until the user
 * agrees to lose it. Each test reports the work through the page message, then drives the fake
 * Electron and compares running totals of questions and of quits or sign-outs. The flag lives in
 * the module and outlasts a test, so each test sets it first.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { hostState } from '../startup/hostState';
import { app, BrowserWindow, cancellable, dialog, resetShell } from '../testing/fakeElectron';
import { fromPage } from '../testing/fromPage';
import { isRestartUnattended } from '../updates/tryUnattendedRestart';
import { askBeforeQuit } from './askBeforeQuit';
import { installUnsavedWork, letPageEnd, signOutFromMenu, unsavedWorkQuestion } from './unsavedWork';

vi.mock('electron', () => import('../testing/fakeElectron'));
vi.mock('../updates/tryUnattendedRestart', () => ({ isRestartUnattended: vi.fn(() => false) }));

/**
 * Answer 0 means staying, so a question is refused by default; a test that needs consent queues a
 * single answer of 1.
 */
const question = vi.fn(async () => ({ response: 0 }));
Object.assign(dialog, { showMessageBox: question });
const quits = vi.fn();
let win: BrowserWindow;

beforeEach(() => {
  resetShell();
  vi.clearAllMocks();
  win = new BrowserWindow();
  win.visible = true;
  hostState.mainWindow = win as never;
  installUnsavedWork();
  letPageEnd(win as never);
  askBeforeQuit([unsavedWorkQuestion]);
  app.on('will-quit', quits);
});

const quit = async () => {
  app.quit();
  // The answer arrives asynchronously, so the counts are read only after pending promises have
  // run.
  await new Promise((resolve) => setImmediate(resolve));
  return [question.mock.calls.length, quits.mock.calls.length];
};

it('asks once before a quit loses something written, and not when nobody is there', async () => {
  await fromPage(win, 'unsaved-work', true);
  expect(await quit()).toEqual([1, 0]);
  question.mockResolvedValueOnce({ response: 1 });
  expect(await quit()).toEqual([2, 1]);
  vi.mocked(isRestartUnattended).mockReturnValueOnce(true);
  expect(await quit()).toEqual([2, 2]);
  await fromPage(win, 'unsaved-work', false);
  expect(await quit()).toEqual([2, 3]);
});

it('asks before a sign-out from the tray as well', async () => {
  const signOuts = () => win.webContents.sent.filter(([channel]) => channel === 'forceLogout');
  await fromPage(win, 'unsaved-work', true);
  // The second call finds `isAsking` set and returns, so two clicks give one question, and its
  // refusal sends nothing.
  await Promise.all([signOutFromMenu(), signOutFromMenu()]);
  expect([question.mock.calls.length, signOuts().length]).toEqual([1, 0]);
  question.mockResolvedValueOnce({ response: 1 });
  await signOutFromMenu();
  expect([question.mock.calls.length, signOuts().length]).toEqual([2, 1]);
});

it('lets a page with unsaved work end, and forgets it with the page', async () => {
  await fromPage(win, 'unsaved-work', true);
  const refusal = cancellable();
  // In Electron, preventing this event lets the page unload despite its refusal.
  win.webContents.emit('will-prevent-unload', refusal);
  expect(refusal.defaultPrevented).toBe(true);
  win.webContents.emit('did-navigate');
  expect(await quit()).toEqual([0, 1]);
});
