import { app, type BrowserWindow, dialog } from 'electron';
import { guarded } from '../guarded';
import { hostTranslator, translateFormat } from '../hostTranslator';
import { getMainWindow } from '../startup/hostState';
import { relaunchApp, takeRelaunchRequest } from '../startup/relaunchApp';
import { showMainWindow } from './showMainWindow';

/** Texts are named by their keys. */
export interface LossQuestion {
  title: string;
  detail: string;
  stay: string;
}

export interface QuitQuestion extends LossQuestion {
  /** Whether a quit would lose something now. */
  isNeeded: () => boolean;
}

/** `go` is the button that loses it. */
export async function agreesToLose(
  win: BrowserWindow,
  { title, detail, stay }: LossQuestion,
  go: string,
): Promise<boolean> {
  // The question stands over the main window, which must show for that.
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
    if (question.isNeeded() && !(await agreesToLose(win, question, quit))) return false;
  }
  return true;
}

/** Whether the person has agreed to the quit that is under way. */
let hasAgreed = false;
let isGoingOn = false;

/** Begins a quit anew that was held up, be it a moment later: what the person has agreed to isn't asked again. */
export function goOnQuitting(quit: () => void): void {
  isGoingOn = true;
  quit();
}

/** Asks before a quit loses something. All goes on meanwhile: the quit is stopped, and begun again once the person agrees. */
export function askBeforeQuit(questions: readonly QuitQuestion[]): void {
  let isAsking = false;

  async function ask(win: BrowserWindow, quit: () => void): Promise<void> {
    isAsking = true;
    try {
      hasAgreed = await agreesToAll(win, questions);
    } finally {
      isAsking = false;
    }
    if (hasAgreed) goOnQuitting(quit);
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
