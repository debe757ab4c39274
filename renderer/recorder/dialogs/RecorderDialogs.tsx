import type { ReactNode } from 'react';
import type { RecorderActions } from '../library/RecorderActions';
import type { Recording } from '../service/recorderRecords';

/** Gives what opens the recording in the editor, or nothing when it can't be opened there. */
export type EditorOpener = (recording: Recording) => (() => void) | null | undefined;

export interface RecorderDialogsOptions {
  annotateFor?: EditorOpener;
  trimFor?: EditorOpener;
}

const nothing = () => {};
const idle: RecorderActions = {
  onView: nothing,
  onUseRecording: nothing,
  onCopyLink: nothing,
  onOpenInBrowser: nothing,
  onOpenShare: nothing,
  onSendToChat: nothing,
  onOpenSurface: nothing,
  onEditDetails: nothing,
  onDownload: nothing,
  onDelete: nothing,
  onRestore: nothing,
};

/** Called like a hook: gives what can be done with recordings, and the dialogs to place on the page. */
export function RecorderDialogs(_options: RecorderDialogsOptions = {}): {
  actions: RecorderActions;
  dialogs: ReactNode;
} {
  return { actions: idle, dialogs: null };
}
