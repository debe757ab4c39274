import type { BrowserWindow } from 'electron';
import { z } from 'zod';
import { hostTranslator } from '../hostTranslator';
import { onPageMessage } from '../ipc/pageMessages';
import { getMainWindow, sendToRenderer } from '../startup/hostState';
import { isRestartUnattended } from '../updates/tryUnattendedRestart';
import { agreesToLose, type QuitQuestion } from './askBeforeQuit';

/** The main page holds something written that ends with it. */
let isUnsaved = false;

export function installUnsavedWork(): void {
  onPageMessage('unsaved-work', z.tuple([z.boolean()]), (_event, on) => {
    isUnsaved = on;
  });
}

/** A restart for an update while nobody is there goes on: the question would keep the application open for nobody. */
export const unsavedWorkQuestion: QuitQuestion = {
  isNeeded: () => isUnsaved && !isRestartUnattended(),
  title: 'calendar_quit_title',
  detail: 'calendar_quit_detail',
  stay: 'chat_keep_editing',
};

let isAsking = false;

/** Signs out from the tray's menu. The page itself asks before the person comes to its own button for it. */
export async function signOutFromMenu(): Promise<void> {
  const win = getMainWindow();
  if (isAsking) return;
  isAsking = true;
  try {
    const isLost = isUnsaved && win !== null;
    if (isLost && !(await agreesToLose(win, unsavedWorkQuestion, hostTranslator.__('logout_word')))) return;
    sendToRenderer('forceLogout');
  } finally {
    isAsking = false;
  }
}

/**
 * A page with unsaved work refuses to end, and the window shows no question for it: a reload after a long absence, a restart
 * or a quit would silently not happen. Who quits has been asked before.
 */
export function letPageEnd({ webContents: page }: BrowserWindow): void {
  const forget = () => {
    isUnsaved = false;
  };
  page.on('will-prevent-unload', (event) => event.preventDefault());
  page.on('did-navigate', forget);
  page.on('render-process-gone', forget);
}
