import { app, type BrowserWindow, dialog } from 'electron';
import { guarded } from '../guarded';
import { hostTranslator, translateFormat } from '../hostTranslator';
import { getMainWindow } from '../startup/hostState';
import { relaunchApp, takeRelaunchRequest } from '../startup/relaunchApp';
import { showMainWindow } from './showMainWindow';

/** Each field is the key of a translated text. */
export interface LossQuestion {
  title: string;
  detail: string;
  stay: string;
}

export interface QuitQuestion extends LossQuestion {
  /** True when a quit at this moment would lose something, for example an unfinished upload. */
  isNeeded: () => boolean;
}

/** Asks the user whether they accept that work is lost. `go` is the label of the button that accepts. */
export async function confirmLoss(
  win: BrowserWindow,
  { title, detail, stay }: LossQuestion,
  go: string,
): Promise<boolean> {
  // The dialog belongs to the main window, so that window must be visible.
  if (!win.isVisible() || win.isMinimized()) showMainWindow('unsaved work');
  const { response } = await dialog.showMessageBox(win, {
    type: 'warning',
    message: hostTranslator.__(title),
    detail: hostTranslator.__(detail),
    buttons: [hostTranslator.__(stay), go],
    defaultId: 0,
    cancelId: 0,
  });
  return response === 1;
}

async function agreesToAll(win: BrowserWindow, questions: readonly QuitQuestion[]): Promise<boolean> {
  const quit = translateFormat('quit_app_named', { app: 'Dadizi Desktop' });
  for (const question of questions) {
    if (question.isNeeded() && !(await confirmLoss(win, question, quit))) return false;
  }
  return true;
}

/** True when the user has agreed to the current quit. */
let hasAgreed = false;
let isGoingOn = false;

/** Continues a quit that was delayed, without asking the user the same questions again. */
export function continueQuit(quit: () => void): void {
  isGoingOn = true;
  quit();
}

/**
 * Asks the user before a quit that would lose something. The quit is cancelled first, so that the app keeps running
 * while the user decides. If they agree, the quit is started again.
 */
export function askBeforeQuit(questions: readonly QuitQuestion[]): void {
  let isAsking = false;

  async function ask(win: BrowserWindow, quit: () => void): Promise<void> {
    isAsking = true;
    try {
      hasAgreed = await agreesToAll(win, questions);
    } finally {
      isAsking = false;
    }
    if (hasAgreed) continueQuit(quit);
  }

  app.on(
    'before-quit',
    guarded('[before-quit question]', (event: Electron.Event) => {
      if (!isGoingOn) hasAgreed = false;
      isGoingOn = false;
      const win = getMainWindow();
      const isDue = questions.some(({ isNeeded }) => isNeeded());
      if (hasAgreed || !isDue || !win || win.isDestroyed()) return;
      event.preventDefault();
      const quit = takeRelaunchRequest() ? relaunchApp : () => app.quit();
      if (isAsking) showMainWindow('quit question');
      else return ask(win, quit);
    }),
  );
}
