/*
 * Connects the clips editor to the host. Loading, saving, copying and trimming are requests that
 * return a promise, while drafts, the unsaved state and save notices are sent without an answer.
 * The host can also send commands and ask for a clipboard sync, which the bridge confirms.
 */
import { ipcRenderer } from 'electron';
import { CAPTURE_CHANNELS as channels, editorDraftChannel, videoChannels } from '../../common/captureChannels';
import { isRecord } from '../../common/isRecord';
import { exposeSideBridge } from '../exposeSideBridge';
import { invokeHost } from '../invokeHost';
import { exposeAppTheme } from './appTheme';
import { listen } from './listen';

exposeSideBridge('clipsEditor', {
  getPayload: () => invokeHost(channels.getEditorPayload),
  copyImage: (request) => invokeHost(channels.copyImageToClipboard, request),
  saveImage: (request) => invokeHost(channels.saveImageToDefaultPath, request),
  saveVideo: (request) => invokeHost(channels.saveVideoToDefaultPath, request),
  trimVideo: (request) => invokeHost(channels.trimVideoToDefaultPath, request),
  readVideoFile: (request) => invokeHost(channels.readVideoFile, request),
  videoAddress: (request) => invokeHost(videoChannels.address, request),
  onCommand: (handler) =>
    listen(channels.editorCommand, (message) => {
      // Drops messages without a text command, so `{ command: 3 }` never reaches the handler.
      if (typeof message?.command === 'string') handler(message.command);
    }),
  onSyncClipboardRequest: (handler) =>
    listen(channels.editorSyncClipboard, async () => {
      try {
        // Waits for the handler, so that the confirmation below isn't sent before the copying has
        // ended.
        await handler();
      } catch {
        // The error is ignored, so that the message below is still sent. The host waits for this message before it
        // closes the window.
      }
      ipcRenderer.send(channels.editorClipboardSynced);
    }),
  setDirty: (dirty) => ipcRenderer.send(channels.editorDirtyChanged, Boolean(dirty)),
  keepDraft: (draft) => ipcRenderer.send(editorDraftChannel, draft),
  // Anything that isn't a record is sent as undefined, so the host still learns about the save.
  notifySaved: (notice) => ipcRenderer.send(channels.editorSaved, isRecord(notice) ? notice : undefined),
});
exposeAppTheme();
