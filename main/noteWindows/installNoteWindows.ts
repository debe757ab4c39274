import { BrowserWindow } from 'electron';
import { z } from 'zod';
import { cutText } from '../../common/cutText';
import type { PageBridge } from '../bridgeServices/mainBridge';
import { hostLog } from '../hostLog';
import { fromMainPage, handlePageRequest } from '../ipc/pageMessages';
import { windowBackground } from '../mainWindow/revealWhenPainted';
import { showMainWindow } from '../mainWindow/showMainWindow';
import { withinDisplay } from '../sideWindows/withinDisplay';
import { sendToRenderer } from '../startup/hostState';

export interface NoteWindows {
  open(noteId: string, title?: string): void;
  closeAll(): void;
  isNoteWindow(win: BrowserWindow): boolean;
}

const noteWindowSize = { width: 560, height: 720 };
const USUAL_TITLE = 'Notepad';
const MOST_TITLE_CHARS = 200;
const NOTE_ID = /^[\w-]{1,64}$/;

/** Opens notes in their own windows. Each window loads the main page, with the note's ID in the address. */
export function installNoteWindows(pageUrl: () => string, bridge: () => PageBridge): NoteWindows {
  const windows = new Map<string, BrowserWindow>();

  function open(noteId: string, title = ''): void {
    const known = windows.get(noteId);
    if (known && !known.isDestroyed()) {
      if (known.isMinimized()) known.restore();
      known.show();
      known.focus();
      return;
    }
    const win = new BrowserWindow({
      ...withinDisplay(noteWindowSize),
      minWidth: 360,
      minHeight: 320,
      show: false,
      title: title.trim() || USUAL_TITLE,
      backgroundColor: windowBackground(),
      webPreferences: {
        ...bridge(),
        contextIsolation: true,
        nodeIntegration: false,
        sandbox: true,
        spellcheck: true,
      },
    });
    windows.set(noteId, win);
    win.once('ready-to-show', () => win.show());
    win.once('closed', () => {
      if (windows.get(noteId) === win) windows.delete(noteId);
    });
    win.webContents.on('render-process-gone', (_event, details) =>
      hostLog.error('[noteWindow] render-process-gone', details),
    );
    const address = new URL(pageUrl());
    address.searchParams.set('noteWindow', noteId);
    win.loadURL(address.href).catch((error) => hostLog.error(`[noteWindow] loadURL failed ${error.message}`));
    hostLog.info(`[noteWindow] opened a note window (${windows.size} open)`);
  }

  const isNoteWindow = (win: BrowserWindow) => [...windows.values()].includes(win);
  const closeAll = () => {
    for (const win of [...windows.values()]) if (!win.isDestroyed()) win.close();
  };
  const options = { from: fromMainPage };

  handlePageRequest(
    'note-window:open',
    z.tuple([z.object({ noteId: z.union([z.string(), z.number()]), title: z.unknown().optional() })]),
    (_event, { noteId, title }) => {
      const id = String(noteId);
      if (!NOTE_ID.test(id)) {
        hostLog.warn('[noteWindow] open refused — not a note id');
        return false;
      }
      open(id, typeof title === 'string' ? cutText(title, MOST_TITLE_CHARS) : '');
      return true;
    },
    options,
  );
  handlePageRequest(
    'note-window:keep-on-top',
    z.tuple([z.unknown()]),
    ({ sender }, on) => {
      const win = BrowserWindow.fromWebContents(sender);
      if (!win || !isNoteWindow(win)) return false;
      win.setAlwaysOnTop(on === true, 'floating');
      return on === true;
    },
    options,
  );
  handlePageRequest(
    'note-window:close-all',
    z.tuple([]),
    () => {
      closeAll();
      return true;
    },
    options,
  );
  handlePageRequest(
    'note-window:open-link',
    z.tuple([z.string()]),
    (_event, address) => {
      showMainWindow('note-window:link');
      sendToRenderer('app:open-link', address);
      return true;
    },
    options,
  );
  return { open, closeAll, isNoteWindow };
}
