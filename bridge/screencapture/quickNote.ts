/*
 * Connects the quick note window to the host, which shows, resets and themes it. Drafting, closing
 * and opening in the notepad all send the whole note.
 */
import { ipcRenderer } from 'electron';
import { quickNoteChannels as channels } from '../../common/quickNotes';
import { exposeSideBridge } from '../exposeSideBridge';
import { asText } from '../messageValues';
import { listenForever } from './listen';

/**
 * Missing text becomes an empty string, so the host gets two strings on each channel.
 */
function sendsDraft(channel: string) {
  return (title: string, body: string) => ipcRenderer.send(channel, { title: asText(title), body: asText(body) });
}

exposeSideBridge('quickNote', {
  onShow: (handler) => listenForever(channels.show, handler),
  onReset: (handler) => listenForever(channels.reset, handler),
  onTheme: (handler) => listenForever(channels.theme, handler),
  draft: sendsDraft(channels.draft),
  close: sendsDraft(channels.close),
  openInNotepad: sendsDraft(channels.openInNotepad),
  // Only `true` itself counts; the text `'true'` is sent as false.
  keepOnScreen: (on) => ipcRenderer.send(channels.keep, on === true),
});
