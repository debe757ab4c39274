/*
 * Connects the meeting toast to the host. Texts and context are fetched with blocking calls, so
 * the page has them at once without a promise. The toast's height and the user's clicks are sent
 * without an answer.
 */
import { ipcRenderer } from 'electron';
import { zozuriChannels as channels } from '../../common/zozuri/zozuriChannels';
import { exposeSideBridge } from '../exposeSideBridge';
import { asText, finiteOrZero } from '../messageValues';
import { listenForever } from './listen';

/** Returns null when the host doesn't respond. The page then uses its own defaults. */
function ask(channel: string, ...values: unknown[]) {
  try {
    // An undefined answer also becomes null, so the page has one case to check.
    return ipcRenderer.sendSync(channel, ...values) ?? null;
  } catch {
    return null;
  }
}

exposeSideBridge('meetingToast', {
  strings: () => ask(channels.toastStrings),
  context: (app) => ask(channels.toastContext, { app: asText(app) }),
  onTheme: (handler) => listenForever(channels.toastTheme, handler),
  height: (pixels) => ipcRenderer.send(channels.toastHeight, finiteOrZero(pixels)),
  clicked: () => ipcRenderer.send(channels.toastClicked),
  dismissed: () => ipcRenderer.send(channels.toastDismissed),
});
