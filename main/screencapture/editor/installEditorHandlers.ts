/*
 * Connects editor pages to the shared window manager and holds up a quit while editors have work
 * to settle. Page requests pass a payload check, then reach the manager or the functions for
 * staged recordings. When a page reports a save, it is marked as saved first, and then the parsed
 * notice decides which hooks run. Quitting has two stages: the manager may hold `before-quit`, and
 * `will-quit` waits for whatever is still pending.
 */
import { app, BrowserWindow } from 'electron';
import { CAPTURE_CHANNELS as channels, editorDraftChannel, videoChannels } from '../../../common/captureChannels';
import { guarded } from '../../guarded';
import { continueQuit } from '../../mainWindow/askBeforeQuit';
import { lastUserKey, onSignedInUserChange } from '../../signedInUserKey';
import { relaunchApp, takeRelaunchRequest } from '../../startup/relaunchApp';
import { waitForLastRequests } from '../../startup/waitForLastRequests';
import { handleCapture, noPayload, onCapture } from '../captureHost';
import { isFileRequest, isImageEditorRequest, isStagedVideoRequest, isVideoEditorRequest } from '../payloadChecks';
import type { SendToChatRequest, UploadRequest } from '../uploads/forwardRequests';
import { getEditorWindowManager } from './editorWindows';
import { readSavedNotice, type SavedNotice } from './readSavedNotice';
import { findStagedVideo, receiveStagedVideos, stagedVideo, takeRecordingOwner } from './stagedDownloads';
import { UnsavedWork } from './UnsavedWork';
import { videoAddress } from './videoAddress';

interface EditorHooks {
  getMainWindow?: () => BrowserWindow | null;
  onUploadRequested?: (request: UploadRequest) => void;
  onSendToChatRequested?: (request: SendToChatRequest) => void;
  /** Called when the user has saved a capture to copy its link. */
  onCopyLinkSaved?: () => unknown;
}

const anything = (_value: unknown): _value is unknown => true;

export function installEditorHandlers(hooks: EditorHooks = {}): void {
  const manager = getEditorWindowManager();
  manager.getMainWindow = hooks.getMainWindow ?? manager.getMainWindow;

  handleCapture(channels.openImageEditor, isImageEditorRequest, 'openImageEditor: invalid request', (request) =>
    manager.openImage(request, lastUserKey()),
  );
  // Taking the owner removes its entry, so this must run once per opening. A path without a
  // recorded owner falls back to the last signed-in user.
  handleCapture(channels.openVideoEditor, isVideoEditorRequest, 'openVideoEditor: invalid request', (request) =>
    manager.openVideo(request, takeRecordingOwner(request.path)),
  );
  // With `isLeft`, the answer is immediate and may be null. Otherwise the reply waits until the
  // page's download has finished, and fails if it never starts.
  handleCapture(videoChannels.staged, isStagedVideoRequest, 'Invalid staged video payload', ({ name, isLeft }) =>
    isLeft ? findStagedVideo(name) : stagedVideo(name),
  );
  handleCapture(videoChannels.address, isFileRequest, 'Invalid video address payload', ({ path }) =>
    videoAddress(path),
  );
  handleCapture(channels.getEditorPayload, noPayload, '', (_payload, { sender }) => manager.payloadFor(sender));
  // Any value but `true` counts as not dirty, so the payload needs no check of its own.
  onCapture(channels.editorDirtyChanged, anything, (dirty, { sender }) => manager.markDirty(sender.id, dirty === true));
  onCapture(editorDraftChannel, anything, (draft, { sender }) => manager.keepDraft(sender.id, draft));
  onCapture(channels.editorSaved, anything, (notice, { sender }) => {
    manager.markSaved(sender.id);
    passOn(readSavedNotice(notice), sender.id, hooks);
    // The other windows hear of the change even if the notice could not be parsed.
    for (const win of BrowserWindow.getAllWindows()) {
      if (!win.isDestroyed() && win.webContents !== sender) win.webContents.send(channels.libraryChanged);
    }
  });

  onSignedInUserChange(guarded('[screencapture:editor] person changed', (person) => manager.changePerson(person)));
  app.on(
    'before-quit',
    guarded('[screencapture:editor] before-quit', (event: Electron.Event) => {
      // Another feature has already cancelled this quit, so the user must not be asked whether to discard their
      // captures.
      if (event.defaultPrevented) return;
      // The callback reads `isRelaunch`, which is assigned only after `holdQuit` returns. It must
      // therefore run later, because a synchronous call would throw a ReferenceError.
      const held = manager.holdQuit(event, () => continueQuit(isRelaunch ? relaunchApp : () => app.quit()));
      // The relaunch request is taken only if the manager has held this quit. Otherwise it is left
      // untouched.
      const isRelaunch = event.defaultPrevented && takeRelaunchRequest();
      return held;
    }),
  );
  app.on(
    'will-quit',
    guarded('[screencapture:editor] will-quit', async (event: Electron.Event) => {
      const endings = [UnsavedWork.allSettled(), waitForLastRequests()].filter((ending) => ending !== null);
      if (endings.length === 0) return;
      // This must come before the first `await`, because Electron checks for cancellation as soon
      // as the listeners return.
      event.preventDefault();
      await Promise.all(endings);
      // Not `quit`, because that would ask the user the same questions again.
      app.exit();
    }),
  );
  // The default session can't be used until the app is ready, so the download listener has to wait
  // for that.
  const onReady = guarded('[screencapture:editor] ready', receiveStagedVideos);
  if (app.isReady()) onReady();
  else app.once('ready', onReady);
}

/** Uploads a saved capture or sends it to a chat, if the user has chosen this in the editor. */
function passOn(notice: SavedNotice | null, pageId: number, hooks: EditorHooks): void {
  if (!notice) return;
  const { uploadToRecorder, sendToChat, sendTo, durationMs, replaceRecordingId, ...saved } = notice;
  // A plain upload means that the user wanted a link. A notice with `sendToChat` or a
  // `replaceRecordingId` doesn't count as one.
  if (uploadToRecorder && !sendToChat && !replaceRecordingId) void hooks.onCopyLinkSaved?.();
  if (uploadToRecorder) {
    // Spreading `false` or `undefined` adds nothing, so the upload request has a `sendTo` key only
    // when the capture also goes to a chat.
    const target = sendToChat && sendTo && { sendTo };
    hooks.onUploadRequested?.({ ...saved, uploadToRecorder, durationMs, replaceRecordingId, ...target });
  }
  // Both hooks run when both flags are set: the upload first, then the chat.
  if (!sendToChat) return;
  getEditorWindowManager().markHandedToApp(pageId);
  hooks.onSendToChatRequested?.({ ...saved, uploadToRecorder, sendToChat, sendTo });
}
