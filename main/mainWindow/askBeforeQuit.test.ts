/*
 * Runs quits and restarts through the real `before-quit` listener against a fake Electron, with
 * the user's answers queued in advance. The tests count the questions shown and the `will-quit`
 * events. The listeners and the stored agreement are shared by all tests, so each quit must forget
 * the agreement of the one before.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { getEditorWindowManager } from '../screencapture/editor/editorWindows';
import { installEditorHandlers } from '../screencapture/editor/installEditorHandlers';
import { hostState } from '../startup/hostState';
import { relaunchApp } from '../startup/relaunchApp';
import { app, BrowserWindow, dialog } from '../testing/fakeElectron';
import { setUpdateState } from '../updates/updateState';
import { askBeforeQuit } from './askBeforeQuit';

vi.mock('electron', () => import('../testing/fakeElectron'));

const quits = vi.fn();
/** Records the calls of the function that delays a quit while captures are unsaved. */
const spyOnEditors = () => vi.spyOn(getEditorWindowManager(), 'holdQuit');
const answer = (response: number) => dialog.showMessageBox.mockResolvedValueOnce({ response });

beforeAll(() => {
  hostState.mainWindow = new BrowserWindow() as never;
  app.on('will-quit', quits);
  // Registered before the editor handlers, because listeners run in order: a quit cancelled here
  // is already marked as prevented when later ones run.
  askBeforeQuit([{ isNeeded: () => true, title: 'title', detail: 'detail', stay: 'stay' }]);
  installEditorHandlers();
});
beforeEach(() => {
  vi.clearAllMocks();
});

it('a user who cancels a quit is not asked about unsaved captures', async () => {
  const holdQuit = spyOnEditors();
  // Button 0 means staying, so `confirmLoss` returns false and the quit isn't started again.
  answer(0);
  app.quit();
  await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledTimes(1));
  expect([holdQuit.mock.calls.length, quits.mock.calls.length]).toEqual([0, 0]);
});

it('the user must agree to a quit only once, even if saving a capture delays it', async () => {
  // Stops the quit to which the user has agreed, then restarts it, as saving a capture would.
  spyOnEditors().mockImplementationOnce(async (event, quit) => {
    event.preventDefault();
    await Promise.resolve();
    quit();
  });
  answer(1);
  app.quit();
  await vi.waitFor(() => expect(quits).toHaveBeenCalledTimes(1));
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(1);
  // At a later quit, the user is asked again.
  answer(0);
  app.quit();
  // Needs no waiting, because the listener reaches `showMessageBox` before its first await.
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(2);
});

it('the user must agree to a restart only once, even if an update is ready to be installed', async () => {
  setUpdateState({ phase: 'ready' });
  answer(1);
  relaunchApp();
  await vi.waitFor(() => expect(quits).toHaveBeenCalledTimes(1));
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(1);
  setUpdateState({ phase: 'idle' });
});
