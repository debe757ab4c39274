/*
 * Runs the editor windows against a fake Electron, from opening and placing them to closing,
 * saving and reopening them after a quit or a change of user. The tests share one manager, whose
 * handlers are installed once when the module loads, and `beforeEach` gives each test a new user
 * data folder with nobody signed in. A test plays the page through `fromPage` and the user through
 * the mocked dialog, then looks at the windows, the payloads and the files on the disk. Files are
 * written and deleted in the background, so such results are polled with `vi.waitFor` or read
 * after `UnsavedWork.allSettled()`.
 */
import { EventEmitter } from 'node:events';
import { existsSync, mkdirSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { CAPTURE_CHANNELS as channels } from '../../../common/captureChannels';
import type { ImageEditorRequest } from '../../../common/captureRecords';
import { grantFileAccess } from '../../grantedFiles';
import { setSignedInUser } from '../../signedInUserKey';
import { hostState } from '../../startup/hostState';
import { app, BrowserWindow, dialog, ipcMain, resetFakeElectron, screen, session } from '../../testing/fakeElectron';
import { fromPage } from '../../testing/fromPage';
import { temporaryFolder } from '../../testing/temporaryFolder';
import * as captureClipboard from '../captureClipboard';
import { setCaptureBeganOnScreen } from '../focus/captureFocus';
import { installTrimHandlers } from '../trimming/installTrimHandlers';
import { type TrimResult, trimService } from '../trimming/trimService';
import { preventToastOverlap } from '../windows/cornerWindows';
import { preloadEditorWindow } from './createEditorWindow';
import type { EditorWindowManager } from './EditorWindowManager';
import { getEditorWindowManager, hasUnsavedWork } from './editorWindows';
import { installEditorHandlers } from './installEditorHandlers';
import { returnFromEditors } from './returnFromEditors';
import { findStagedVideo, receiveStagedVideos, stagedVideo } from './stagedDownloads';
import { stageRecording, unsavedFolder } from './stageRecording';
import { UnsavedWork } from './UnsavedWork';

// Vitest lifts these calls above the imports, so the modules under test already get the fakes when
// they load.
vi.mock('electron', () => import('../../testing/fakeElectron'));
vi.mock('../trimming/trimService', () => ({ trimService: vi.fn() }));

const hooks = { onUploadRequested: vi.fn(), onSendToChatRequested: vi.fn(), onCopyLinkSaved: vi.fn() };
installEditorHandlers(hooks);
installTrimHandlers();
const manager: EditorWindowManager = getEditorWindowManager();

const image = { dataUrl: 'data:image/png;base64,AA==', width: 8, height: 8, capturedAt: '2026-12-24T08:00:00.000Z' };
const imageRequest: ImageEditorRequest = { image, format: 'png', filenameTemplate: 'image' };
const recording = { buffer: new Uint8Array([1, 2, 3]), mimeType: 'video/webm', filenameTemplate: 'video' };

/**
 * A screen that is 472 pixels high is lower than the smallest editor, which asks for 480. Its
 * minimum size has to shrink too.
 */
const small = { x: 0, y: 0, width: 911, height: 472 };
/**
 * Editors are recognized by the title that `createEditorWindow` sets, so a preloaded window that
 * is still hidden counts as well.
 */
const editors = () => BrowserWindow.all.filter(({ title }) => title === 'Annotation Editor') as BrowserWindow[];
/**
 * `open` resolves without a window, so the last editor in the list is taken. If a request only
 * brings an existing editor to the front, that need not be the window in question.
 */
async function opened(open: Promise<void>): Promise<BrowserWindow> {
  await open;
  return editors().at(-1) as BrowserWindow;
}
/**
 * The folder is created by the first write, so a folder that doesn't exist counts as empty.
 */
const kept = () => (existsSync(unsavedFolder()) ? readdirSync(unsavedFolder()) : []);

beforeEach(() => {
  for (const win of editors()) win.destroy();
  resetFakeElectron();
  hostState.isQuitting = false;
  setSignedInUser(null);
  // Button 0 keeps the editor open and button 1 discards its content. The reset also removes
  // answers that an earlier test has set, such as a rejected dialog.
  dialog.showMessageBox.mockReset().mockResolvedValue({ response: 0 });
  // A new folder for each test, so that files left by one test can't reopen as editors in the
  // next.
  app.userData = temporaryFolder();
  setCaptureBeganOnScreen(true);
});

describe('closing an editor', () => {
  const capture = 'Discard this capture?';
  const changes = 'Discard your changes?';
  const onClipboard = / The annotated image stays on your clipboard\.$/;

  // Each row has the additional request fields, whether the page reports changes, and the title of
  // the expected question. The last row is unsaved and changed at once: `closeQuestion` checks
  // `hasUnsavedCapture` first, so it asks about the capture and not about the changes.
  test.each([
    ['a saved image', { alreadySaved: true }, false, null],
    ['a saved image with new changes', { alreadySaved: true }, true, changes],
    ['an unsaved image', {}, true, capture],
  ])('closing an editor with %s asks the user only if something would be lost', async (_case, more, isDirty, title) => {
    const win = await opened(manager.openImage({ ...imageRequest, ...more }));
    await fromPage(win, channels.editorDirtyChanged, isDirty);
    expect(hasUnsavedWork()).toBe(title !== null);
    expect(win.close()).toBe(title === null);
    if (title) {
      expect(dialog.showMessageBox).toHaveBeenCalledWith(win, expect.objectContaining({ title, message: title }));
    }
  });

  test('an unsaved recording and its editor are kept until the user agrees to discard them', async () => {
    const win = await opened(manager.openVideo(recording));
    await vi.waitFor(() =>
      expect(kept()).toEqual([
        expect.stringMatching(/^open-.*\.editor\.json$/),
        expect.stringMatching(/^staged-.*\.webm$/),
      ]),
    );
    win.close();
    // This close arrives while the first question is still open, and must not lead to a second
    // one.
    win.close();
    await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledOnce());
    await vi.waitFor(() => expect(win.close()).toBe(false));
    dialog.showMessageBox.mockResolvedValue({ response: 1 });
    // The close is repeated, because an attempt that falls into the time of an earlier question
    // does nothing. Only a question asked from now on gets the answer 1.
    await vi.waitFor(() => {
      win.close();
      expect(win.destroyed).toBe(true);
    });
    // `forget` queues its deletions, first the recording and then the JSON files, so the folder is
    // empty only some time after the window has gone.
    await vi.waitFor(() => expect(kept()).toEqual([]));
  });

  test('before an editor closes, it copies the edited image to the clipboard, but only once', async () => {
    const win = await opened(manager.openImage({ ...imageRequest, alreadySaved: true, copyOnSave: true }));
    await fromPage(win, channels.editorDirtyChanged, true);
    // Only the first check finds another image on the clipboard. The first question must therefore
    // not claim that the annotated image stays there, and the second one must.
    const isOnClipboard = vi.spyOn(captureClipboard, 'isOnClipboard').mockResolvedValueOnce(false);
    const saysSo = () =>
      onClipboard.test((dialog.showMessageBox.mock.lastCall?.[1] as { detail?: string })?.detail ?? '');
    win.close();
    await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledOnce());
    expect(saysSo()).toBe(false);

    isOnClipboard.mockResolvedValue(true);
    dialog.showMessageBox.mockResolvedValue({ response: 1 });
    // Lets the answer to the first question be processed. Otherwise, the next close would still
    // fall into that question and be ignored.
    await new Promise(setImmediate);
    win.close();
    await vi.waitFor(() => expect(saysSo()).toBe(true));
    await vi.waitFor(() => expect(win.webContents.sent).toEqual([[channels.editorSyncClipboard]]));
    // The answer comes from the page of another window, so it must not close this one. Only the
    // answer from the editor's own page does.
    ipcMain.emit(channels.editorClipboardSynced, { sender: new BrowserWindow().webContents });
    expect(win.destroyed).toBe(false);
    ipcMain.emit(channels.editorClipboardSynced, { sender: win.webContents });
    await vi.waitFor(() => expect(win.destroyed).toBe(true));
  });

  // The first capture begins with the app in front and the second one doesn't. Closing `first`
  // changes nothing, because `second` is still open. Closing `second` then restores the main
  // window, although its own capture began elsewhere, because the value of `first` still counts.
  test('when the last editor closes, the main window comes back only if the app was in front when at least one of the captures began', async () => {
    const main = new BrowserWindow();
    main.minimized = true;
    const first = await opened(manager.openImage({ ...imageRequest, alreadySaved: true }));
    setCaptureBeganOnScreen(false);
    const second = await opened(manager.openImage({ ...imageRequest, alreadySaved: true }));
    first.close();
    expect(main.minimized).toBe(true);
    second.close();
    expect([main.minimized, main.visible]).toEqual([false, true]);
    main.minimized = true;
    // The flag is still false here. This editor is alone, so the main window would come back only
    // if the value of the earlier, closed editors were wrongly remembered.
    (await opened(manager.openImage({ ...imageRequest, alreadySaved: true }))).close();
    expect(main.minimized).toBe(true);
  });
});

test('a saved image opens in only one editor', async () => {
  const kept = { ...imageRequest, alreadySaved: true, savedPath: '/captures/a.png' };
  const first = await opened(manager.openImage(kept));
  await manager.openImage({ ...imageRequest, alreadySaved: true, savedPath: '/captures/b.png' });
  first.minimized = true;
  // The same `savedPath` as `first`, so no third window opens, and the minimized one is restored.
  await manager.openImage(kept);
  expect([editors().length, first.minimized]).toEqual([2, false]);
  first.close();
  // After `first` has closed, its path must be free again. The two editors are now the one for
  // b.png and a new one for a.png.
  await manager.openImage(kept);
  expect(editors()).toHaveLength(2);
});

describe('unsaved work', () => {
  const payloads = () => editors().map(({ webContents }) => manager.getPayloadFor(webContents.id));
  // Counts the RECORD, DRAFT and SAVE files together, but not the recordings, which have other
  // endings.
  const records = () => kept().filter((name) => name.endsWith('.json'));

  test('an editor with unsaved work reopens after the app has quit', async () => {
    setSignedInUser('acme.example|7');
    const path = await stageRecording(new Uint8Array([1]), 'video/mp4');
    await manager.openVideo({ path, filenameTemplate: 'video', name: 'Demo' });
    const edited = await opened(manager.openImage({ ...imageRequest, alreadySaved: true }));
    await fromPage(edited, channels.editorDirtyChanged, true);
    await fromPage(edited, 'editor:keep-draft', { ops: [1] });
    const saved = await opened(manager.openImage(imageRequest));
    // The page reports a completed save, so this editor must leave no files and must not reopen.
    await fromPage(saved, channels.editorSaved);
    // Staged without opening an editor, so the recording has no RECORD file, as after a crash.
    const alone = await stageRecording(new Uint8Array([9]), 'video/webm');
    // Makes the recording a second old, because recordings without a RECORD file reopen only if they are older than the
    // sign-in.
    utimesSync(alone, new Date(), new Date(Date.now() - 1000));
    await UnsavedWork.allSettled();
    // The three files are the RECORD of the video, and the RECORD and the DRAFT of the edited
    // image. Later three editors open as well, but for another reason: the video, the edited image
    // and the recording that stands alone.
    expect(records()).toHaveLength(3);

    hostState.isQuitting = true;
    // `closeQuestion` returns null during a quit, so the windows close without asking, although
    // their work is unsaved.
    for (const win of editors()) expect(win.close()).toBe(true);
    hostState.isQuitting = false;
    // The sign-out in between makes the same user sign in anew, and that is when unsaved work is
    // read from the disk.
    setSignedInUser(null);
    setSignedInUser('acme.example|7');
    await vi.waitFor(() => expect(payloads()).toHaveLength(3));
    expect(payloads()).toContainEqual({
      kind: 'video',
      path,
      name: 'Demo',
      mode: 'annotate',
      filenameTemplate: 'video',
    });
    // The draft is stored in its own file, and `UnsavedWork.read` puts it into the payload.
    expect(payloads()).toContainEqual({ kind: 'image', ...imageRequest, draft: { ops: [1] } });
    expect(hasUnsavedWork()).toBe(true);
    expect(payloads()).toContainEqual(expect.objectContaining({ kind: 'video', path: alone }));
  });

  test('the editors reopen when a quit is cancelled after some of them have closed', async () => {
    setSignedInUser('acme.example|7');
    await manager.openVideo({ ...recording, name: 'first' });
    const second = await opened(manager.openVideo({ ...recording, name: 'second' }));
    // The quit is cancelled midway: `first` opened earlier, so the loop below has already closed
    // it when this handler resets the flag.
    second.on('close', () => {
      hostState.isQuitting = false;
      void manager.reopenAfterQuit();
    });
    hostState.isQuitting = true;
    for (const win of editors()) win.close();
    await vi.waitFor(() => expect(payloads()).toHaveLength(2));
    // The order matters here. `newName` puts the time and a rising number into the file names, and
    // `left` sorts by name, so the editor that was opened first comes back first.
    expect(payloads()).toMatchObject([{ name: 'first' }, { name: 'second' }]);
  });

  test('a recording stays on the disk when its editor disappears in a crash', async () => {
    const win = await opened(manager.openVideo(recording));
    // The user closes the window but decides to keep the capture. Then the window crashes.
    win.close();
    win.destroy();
    // If the close had started to delete the recording, the deletion would have ended by now, so
    // the check below can't pass too early.
    await UnsavedWork.allSettled();
    expect(kept()).toContainEqual(expect.stringMatching(/^staged-/));
  });

  test('if a capture can’t be written to the disk, the user is asked before a quit or a sign-out discards it', async () => {
    // A file in place of the folder makes all writes fail, like a full disk.
    const inTheWay = join(app.userData, 'zedav-clips-editor');
    writeFileSync(inTheWay, '');
    const quit = vi.fn();
    // Tells whether the quit was held back. The result is read without waiting, because `holdQuit`
    // has to call `preventDefault` while the event is still being handled. Later, Electron would
    // ignore it.
    const tryToQuit = () => {
      const event = { preventDefault: vi.fn() };
      void manager.holdQuit(event, quit);
      return event.preventDefault.mock.calls.length > 0;
    };
    const win = await opened(manager.openImage(imageRequest));
    // Polled, because the write fails only after the editor has opened.
    await vi.waitFor(() => expect(tryToQuit()).toBe(true));
    await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledOnce());
    // The sign-in alone asks nothing. The second question comes from the sign-out, and with the
    // answer 0 the window survives both that and the quit.
    setSignedInUser('acme.example|7');
    setSignedInUser(null);
    await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledTimes(2));
    expect([win.destroyed, quit.mock.calls.length]).toEqual([false, 0]);

    rmSync(inTheWay);
    // The quit is held back once more, because the content that was refused must be written first.
    // This time the write succeeds, so `quit` is called without a third question.
    expect(tryToQuit()).toBe(true);
    await vi.waitFor(() => expect(quit).toHaveBeenCalledOnce());
    expect(dialog.showMessageBox).toHaveBeenCalledTimes(2);
    // Now that the RECORD file is on the disk, nothing holds the next quit back.
    expect([tryToQuit(), records().length]).toEqual([false, 1]);
  });

  test('if the app can’t ask whether to discard unsaved work, the editor closes, but reopens at the next sign-in', async () => {
    setSignedInUser('acme.example|7');
    const win = await opened(manager.openImage(imageRequest));
    // Without an answer the window closes, but the files must stay, because the user has not
    // agreed to discard anything.
    dialog.showMessageBox.mockRejectedValue(new Error('no dialog'));
    win.close();
    await vi.waitFor(() => expect(win.destroyed).toBe(true));
    setSignedInUser(null);
    setSignedInUser('acme.example|7');
    await vi.waitFor(() => expect(payloads()).toEqual([{ kind: 'image', ...imageRequest }]));
  });

  test('if the disk is full, an editor with unsaved work stays open after a sign-out', async () => {
    setSignedInUser('acme.example|7');
    writeFileSync(join(app.userData, 'zedav-clips-editor'), '');
    const win = await opened(manager.openImage(imageRequest));
    setSignedInUser(null);
    await vi.waitFor(() => expect(dialog.showMessageBox).toHaveBeenCalledOnce());
    expect(win.destroyed).toBe(false);
  });

  test('the editors close at a sign-out, and reopen only for their own user', async () => {
    await manager.openImage({ ...imageRequest, title: 'opened over the sign-in page' });
    // The first editor was opened with nobody signed in, so its files move to the folder of user
    // 9. Together with the second editor, this makes two RECORD files.
    setSignedInUser('acme.example|9');
    await manager.openImage({ ...imageRequest, title: 'of 9' });
    await vi.waitFor(() => expect(records()).toHaveLength(2));
    const page = editors()[0] as BrowserWindow;
    setSignedInUser(null);
    // This request comes from a page of user 9 after the sign-out. It must not open a window now,
    // but it still belongs to user 9 and not to user 8, who signs in next.
    await fromPage(page, channels.openImageEditor, { ...imageRequest, title: 'late' });
    expect(payloads()).toEqual([]);
    setSignedInUser('acme.example|8');
    await manager.openImage({ ...imageRequest, title: 'of 8' });
    // Another user can sign in without a sign-out in between.
    setSignedInUser('acme.example|9');
    // The editor of user 8 has closed, and the three of user 9 are open in the order in which they
    // were requested. No question was asked on the way, because the content was on the disk each
    // time.
    await vi.waitFor(() => expect(payloads()).toHaveLength(3));
    expect(payloads()).toMatchObject([{ title: 'opened over the sign-in page' }, { title: 'of 9' }, { title: 'late' }]);
    expect(dialog.showMessageBox).not.toHaveBeenCalled();
  });

  test('an editor does not reopen if its recording was saved while the window was closing', async () => {
    setSignedInUser('acme.example|9');
    const path = await stageRecording(new Uint8Array([1]), 'video/mp4');
    await manager.openVideo({ path, filenameTemplate: 'video', name: 'Saved' });
    setSignedInUser(null);
    // Has the same effect as a save that moved the recording away. `UnsavedWork.read` finds no
    // file at `stagedTempPath`, deletes the rest and returns null.
    rmSync(path);
    setSignedInUser('acme.example|9');
    // The wait must come before the check of the payloads. Directly after the sign-in, the list
    // would be empty anyway, because the files have not been read yet.
    await vi.waitFor(() => expect(records()).toEqual([]));
    expect(payloads()).toEqual([]);
  });

  test('an editor does not reopen at the next sign-in if the save of its trimmed recording was completed after the sign-out', async () => {
    setSignedInUser('acme.example|9');
    const path = await stageRecording(new Uint8Array([1]), 'video/mp4');
    grantFileAccess(path);
    const win = await opened(manager.openVideo({ path, filenameTemplate: 'video' }));
    let finish = (_result: TrimResult) => {};
    // The executor runs at once, so `finish` is the real resolver before the trimming starts. This
    // lets the test end the trimming at a chosen moment, after the window has gone.
    const cutting = new Promise<TrimResult>((resolve) => {
      finish = resolve;
    });
    vi.mocked(trimService).mockReturnValue(cutting);
    const request = { sourcePath: path, filenameTemplate: 'video', segments: [{ start: 0, end: 1 }] };
    const response = fromPage(win, channels.trimVideoToDefaultPath, request);
    setSignedInUser(null);
    await vi.waitFor(() => expect(win.destroyed).toBe(true));
    finish({ savedPath: join(app.userData, 'cut.mp4') });
    await response;
    setSignedInUser('acme.example|9');
    // The staged recording must go too, not only its RECORD file. Otherwise, it would count as a
    // recording without an editor and open again.
    await vi.waitFor(() => expect(kept()).toEqual([]));
    expect(payloads()).toEqual([]);
  });

  test('a save that is running when the app quits is completed before the app ends', async () => {
    setSignedInUser('acme.example|9');
    const win = await opened(manager.openImage(imageRequest));
    let finish = () => {};
    const written = new Promise<void>((resolve) => {
      finish = resolve;
    });
    const savedPath = join(app.userData, 'a.png');
    void manager.save(win.webContents.id, async (onPlace) => {
      // Announces the target, so the SAVE file is written before the image. That is why two files
      // are expected below, RECORD and SAVE.
      await onPlace(savedPath);
      await written;
      return { savedPath };
    });
    await vi.waitFor(() => expect(records()).toHaveLength(2));
    hostState.isQuitting = true;
    win.close();
    // The save ends 50 ms after the quit has begun. If `allSettled` waited only for the writes, or
    // not for the deletions that follow the save, files would be left.
    setTimeout(finish, 50);
    // When the app quits, it waits for this promise.
    await UnsavedWork.allSettled();
    expect(records()).toEqual([]);
  });

  test('a save can’t delay the end of the app forever, even if the disk does not respond', async () => {
    setSignedInUser('acme.example|9');
    const win = await opened(manager.openImage(imageRequest));
    await UnsavedWork.allSettled();
    let moveOn = () => {};
    const standstill = new Promise<void>((resolve) => {
      moveOn = resolve;
    });
    // The timers must be faked before the save starts, because `settleAfter` sets its timer of 30
    // seconds then. Only these two functions are replaced, so file operations go on as usual.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const save = manager.save(win.webContents.id, async (onPlace) => {
      await onPlace(join(app.userData, 'a.png'));
      await standstill;
      return { savedPath: null };
    });
    await vi.waitFor(() => expect(records()).toHaveLength(2));
    const end = vi.fn();
    void UnsavedWork.allSettled()?.then(end);
    // After about 20 seconds the quit still waits. After 40 it has passed the limit of 30 seconds
    // and goes on, although the save never ended.
    await vi.advanceTimersByTimeAsync(20_000);
    expect(end).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(20_000);
    vi.useRealTimers();
    expect(end).toHaveBeenCalled();
    // Ends the save at last, so that it doesn't run on into the next test.
    moveOn();
    await save;
  });

  test('an editor reopens after a failed save, even if another capture was later saved under the same name', async () => {
    setSignedInUser('acme.example|9');
    const win = await opened(manager.openImage(imageRequest));
    const savedPath = join(app.userData, 'a.png');
    const save = manager.save(win.webContents.id, async (onPlace) => {
      await onPlace(savedPath);
      throw new Error('The disk is full');
    });
    await expect(save).rejects.toThrow('full');
    // The target did not exist when the save began, so the SAVE file held `modifiedMs: null`. If
    // it were still there, the new file would make `isDone` true, and the unsaved capture would be
    // deleted instead of reopened.
    writeFileSync(savedPath, 'another');
    setSignedInUser(null);
    setSignedInUser('acme.example|9');
    await vi.waitFor(() => expect(payloads()).toEqual([expect.objectContaining({ image })]));
  });

  test('a recording that was made before anybody had signed in belongs to the next user who signs in, and reopens only for them', async () => {
    const ownerless = unsavedFolder(null);
    const path = join(ownerless, 'staged-1-1.mp4');
    mkdirSync(ownerless);
    writeFileSync(path, 'film');
    const editor = { payload: { kind: 'video', path, name: 'Old' }, alreadySaved: false, stagedTempPath: path };
    writeFileSync(join(ownerless, 'open-1-1.editor.json'), JSON.stringify(editor));
    setSignedInUser('acme.example|7');
    await vi.waitFor(() => expect(payloads()).toMatchObject([{ name: 'Old' }]));
    const [payload] = payloads();
    // The stored path points to the folder without an owner, from which the recording has been
    // moved. The file is found only because `inFolder` has corrected the path.
    expect(payload?.kind === 'video' && existsSync(payload.path)).toBe(true);
    setSignedInUser('acme.example|8');
    await manager.changePerson('acme.example|8');
    expect(payloads()).toEqual([]);
  });
});

test('a recording that a page sends is stored with the unsaved work, but not if the transfer was interrupted', async () => {
  receiveStagedVideos();
  // Plays a download from start to end. The fake writes the file as soon as a path is set, so an
  // interrupted download leaves a partial file as well. The mock is returned to show whether the
  // download was taken over at all.
  const download = (name: string, state: string) => {
    const item = Object.assign(new EventEmitter(), {
      getURL: () => 'blob:file:///1',
      getFilename: () => name,
      getReceivedBytes: () => 5,
      setSavePath: vi.fn((to: string) => writeFileSync(to, 'film')),
    });
    session.defaultSession.emit('will-download', {}, item);
    item.emit('done', {}, state);
    return item.setSavePath;
  };
  const name = 'staged-1-2.webm';
  const path = join(unsavedFolder(), name);
  download(name, 'completed');
  expect(await stagedVideo(name)).toEqual({ path });
  // Requested before the download starts, while the first recording was requested after its end.
  // Both orders must work.
  const refused = stagedVideo('staged-1-3.mp4');
  download('staged-1-3.mp4', 'interrupted');
  await expect(refused).rejects.toThrow('could not be written (interrupted)');
  expect(download('report.pdf', 'completed')).not.toHaveBeenCalled();
  // Only the completed recording remains, so the file of the interrupted transfer was deleted.
  await vi.waitFor(() => expect(kept()).toEqual([name]));
  expect([findStagedVideo(name), findStagedVideo('staged-1-3.mp4')]).toEqual([{ path }, null]);
});

test('a new editor opens slightly beside the newest one, unless too little of it would be visible', async () => {
  const first = await opened(manager.openImage(imageRequest));
  first.bounds = { x: 100, y: 50, width: 1200, height: 820 };
  const second = await opened(manager.openImage(imageRequest));
  // Each new editor is 28 pixels further right and down: 100 + 28 = 128 and 50 + 28 = 78. The
  // third one would start at 860 + 28 = 888, so it opens at 0 instead.
  expect(second.bounds).toMatchObject({ x: 128, y: 78 });
  second.bounds = { x: 860, y: 50, width: 1200, height: 820 };
  expect((await opened(manager.openImage(imageRequest))).bounds.x).toBe(0);
});

test('an editor beside another one does not reach beyond its screen', async () => {
  const first = await opened(manager.openImage(imageRequest));
  first.bounds = { x: 500, y: 200, width: 1200, height: 820 };
  const { bounds } = await opened(manager.openImage(imageRequest));
  // From x = 528, the usual width of 1200 would end at 1728. The width is cut to 1072, so the
  // window ends at 1600, and the height to 632, so it ends at 860.
  expect(bounds).toEqual({ x: 528, y: 228, width: 1072, height: 632 });
});

test('an editor is no larger than its screen', async () => {
  const { displays } = screen;
  screen.displays = [{ bounds: small, workArea: small }];
  const { bounds, options } = await opened(manager.openImage(imageRequest));
  // Restored before the check, so that a failure doesn't leave the small screen behind.
  screen.displays = displays;
  expect([bounds.width, bounds.height, options.minHeight]).toEqual([911, 432, 432]);
});

test('a toast does not cover the buttons of an editor that opens', async () => {
  const toast = new BrowserWindow({ x: 900, y: 16, width: 340, height: 116 });
  preventToastOverlap(toast as never);
  const editor = await opened(manager.openImage(imageRequest));
  // The toolbar counts as occupied only once the window is visible, and the window is shown only
  // after this event.
  editor.emit('ready-to-show');
  await vi.waitFor(() => expect(toast.getBounds().y).toBeGreaterThan(editor.getBounds().y + 70));
  // `beforeEach` destroys only windows with the editors' title, so the toast has to be removed
  // here.
  toast.destroy();
});

test('a preloaded window stays hidden, and its page waits until there is a capture to edit', async () => {
  preloadEditorWindow();
  const [ahead] = editors() as [BrowserWindow];
  // The page asks before there is a capture. The request stays open and is answered only when
  // `openImage` takes this window.
  const payload = fromPage(ahead, channels.getEditorPayload);
  ahead.emit('ready-to-show');
  // Neither the rendered page nor the return from the editors may show the window while it has no
  // capture.
  returnFromEditors(true, null);
  expect(ahead.visible).toBe(false);
  expect(await opened(manager.openImage(imageRequest))).toBe(ahead);
  expect(await payload).toMatchObject({ kind: 'image', image });
  expect(ahead.visible).toBe(true);
});

describe('saving in an editor', () => {
  const file = { savedPath: '/captures/a.webm', kind: 'video' };
  beforeEach(() => grantFileAccess(file.savedPath));

  // Each row has the page's notice, the expected upload, the expected chat message and the number
  // of copied links. A duration of 10.4 is rounded to 10 and -1 is dropped. A `roomId` must be a
  // number, so '7' is left out and 7 is kept. The link is copied only for an upload that neither
  // goes to a chat nor replaces a recording.
  test.each([
    [
      'for the cloud and a chat',
      { uploadToRecorder: true, sendToChat: true, durationMs: 10.4, sendTo: { roomId: '7' } },
      { ...file, uploadToRecorder: true, durationMs: 10 },
      { ...file, uploadToRecorder: true, sendToChat: true },
      0,
    ],
    ['to copy a link', { uploadToRecorder: true, durationMs: -1 }, { ...file, uploadToRecorder: true }, null, 1],
    [
      'that replaces a recording',
      { uploadToRecorder: true, replaceRecordingId: 4 },
      { ...file, uploadToRecorder: true, replaceRecordingId: 4 },
      null,
      0,
    ],
    [
      'for a chat only',
      { sendToChat: true, sendTo: { roomId: 7 } },
      null,
      { ...file, uploadToRecorder: false, sendToChat: true, sendTo: { roomId: 7 } },
      0,
    ],
    ['without an upload or a chat', {}, null, null, 0],
  ])(
    'a save %s sends the capture only to the places that the user has chosen',
    async (_case, notice, upload, chat, links) => {
      // The hooks are created once for the whole file, so calls from earlier tests must be removed
      // before counting.
      for (const hook of Object.values(hooks)) hook.mockClear();
      const main = new BrowserWindow();
      const win = await opened(manager.openVideo(recording));
      await fromPage(win, channels.editorSaved, { ...file, ...notice });
      expect(hasUnsavedWork()).toBe(false);
      // `flat` turns the list of calls into a list of their arguments, so this also fails if the
      // hook is called twice.
      expect(hooks.onUploadRequested.mock.calls.flat()).toEqual(upload ? [upload] : []);
      expect(hooks.onSendToChatRequested.mock.calls.flat()).toEqual(chat ? [chat] : []);
      expect(hooks.onCopyLinkSaved).toHaveBeenCalledTimes(links);
      expect([main.webContents.sent, win.webContents.sent]).toEqual([[[channels.libraryChanged]], []]);
    },
  );
});
