import type { EditorSession } from './EditorSession';

/** What is asked before a window closes, by the keys of its texts. */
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
  title: 'editor_discard_capture',
  detail: 'editor_discard_capture_detail',
};
const lostEdits: CloseQuestion = {
  title: 'editor_discard_changes',
  detail: 'editor_discard_changes_detail',
};
