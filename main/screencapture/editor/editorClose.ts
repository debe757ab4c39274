import type { EditorSession } from './EditorSession';

/**
 * The question that the user must answer before a window with unsaved content closes. Both fields are keys of
 * translated texts.
 */
export interface CloseQuestion {
  title: string;
  detail: string;
}

/**
 * True when closing the editor must copy the image to the clipboard again, because the user has edited it since it was
 * copied.
 */
export function willRefreshClipboard(session: EditorSession, quitting: boolean): boolean {
  const { payload, hasUnsavedEdits, clipboardSynced } = session;
  const isCopied = payload.kind === 'image' && payload.copyOnSave === true;
  return isCopied && hasUnsavedEdits && !quitting && !clipboardSynced;
}

/**
 * Returns the prompt to show before the window closes. Null when nothing would be lost, or when the user has already
 * agreed to lose it.
 */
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
