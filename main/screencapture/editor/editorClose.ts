import type { EditorSession } from './EditorSession';

/** The prompt before a window closes. Both fields are keys of translated texts. */
export interface CloseQuestion {
  title: string;
  detail: string;
}

/** True for an edited image that was copied when it was captured: the clipboard needs the new version. */
export function willRefreshClipboard(session: EditorSession, quitting: boolean): boolean {
  const { payload, hasUnsavedEdits, clipboardSynced } = session;
  const isCopied = payload.kind === 'image' && payload.copyOnSave === true;
  return isCopied && hasUnsavedEdits && !quitting && !clipboardSynced;
}

/** Returns the prompt to show before the window closes. Null when nothing would be lost. */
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
