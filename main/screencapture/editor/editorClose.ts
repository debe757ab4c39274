import type { EditorSession } from './EditorSession';

export interface CloseQuestion {
  title: string;
  detail: string;
}

/** Only an edited picture that was put on the clipboard when it was taken is put there again. */
export function willRefreshClipboard(session: EditorSession, quitting: boolean): boolean {
  const { payload, hasUnsavedEdits, clipboardSynced } = session;
  const isCopied = payload.kind === 'image' && payload.copyOnSave === true;
  return isCopied && hasUnsavedEdits && !quitting && !clipboardSynced;
}

/** What the person must agree to before the window closes; null when nothing is lost with it. */
export function closeQuestion(session: EditorSession, quitting: boolean): CloseQuestion | null {
  if (session.discardConfirmed || quitting || session.window.isDestroyed()) return null;
  return session.hasUnsavedCapture ? lostCapture : session.hasUnsavedEdits ? lostEdits : null;
}

const lostCapture: CloseQuestion = {
  title: 'Discard this capture?',
  detail: "It hasn't been saved, and closing this window will delete it.",
};
const lostEdits: CloseQuestion = {
  title: 'Discard your changes?',
  detail: "They haven't been saved. The original stays as it is, and this editing is lost.",
};
