/*
 * Creates the quick note, the note windows and the delivery of links to notes, and stores all
 * three in `hostState`, where other startup code finds them. Links are delivered with the help of
 * the main page, which reports through a message whether it is ready for them.
 */
import { join } from 'node:path';
import { app } from 'electron';
import { z } from 'zod';
import { mainBridge } from '../bridgeServices/mainBridge';
import { hostLog } from '../hostLog';
import { hostTranslator } from '../hostTranslator';
import { onPageMessage } from '../ipc/pageMessages';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { setQuickNoteAvailable } from '../menus/trayMenuState';
import { createNoteDeepLinkDelivery, installNoteWindows, QuickNoteWindowManager } from './hostFeatures';
import { mainPageUrl } from './hostPaths';
import { getMainWindow, hostState } from './hostState';

export function installNoteFeatures(): void {
  hostState.quickNote = new QuickNoteWindowManager({
    getMainWindow,
    showMainWindow,
    translate: (key) => hostTranslator.__(key),
    language: () => hostTranslator.language,
    stateFile: join(app.getPath('userData'), 'quick-notes.json'),
    onAvailabilityChanged: setQuickNoteAvailable,
  });
  hostState.quickNote.install();
  hostState.noteWindows = installNoteWindows(mainPageUrl, mainBridge);

  const noteLinks = createNoteDeepLinkDelivery({ getWindow: getMainWindow, showMainWindow, log: hostLog });
  // Must be set before `installOpenedItems` runs. That function calls `noteLinks?.deliver`, so a
  // note link from the launch arguments would otherwise be dropped without an error.
  hostState.noteLinks = noteLinks;
  // `onPageMessage` ignores this message from note windows, because only the main window opens links to notes.
  onPageMessage('notepad:note-link-ready', z.tuple([z.unknown()]), (_event, ready) => noteLinks.setReady(ready));
}
