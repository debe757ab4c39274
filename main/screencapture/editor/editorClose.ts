import type { EditorSession } from './EditorSession';

/** The prompt before a window closes. Both fields contain the key of a translated text. */
export interface CloseQuestion {
  title: string;
  detail: string;
}

/**
 * True when closing the editor must update the clipboard. The image was copied when it was captured, and the user has
 * edited it since.
 */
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
