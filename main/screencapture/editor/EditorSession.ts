import type { BrowserWindow } from 'electron';
import type { EditorPayload } from '../../../common/captureRecords';
import type { UnsavedWork } from './UnsavedWork';

/** The state of one editor window. */
export interface EditorSession {
  readonly window: BrowserWindow;
  readonly payload: EditorPayload;
  /** True when the capture itself was never saved. */
  hasUnsavedCapture: boolean;
  hasUnsavedEdits: boolean;
  /** True until the page has loaded the edits that were kept from an earlier run. */
  isDraftOpening: boolean;
  /** The user has agreed to lose the content, or the prompt has failed. */
  discardConfirmed: boolean;
  /** Why the window closes; "hand" means the user. Null while it is open and after a crash of the browser. */
  closedBy: 'hand' | 'quit' | 'sign-out' | null;
  clipboardSynced: boolean;
  /** The file that holds an unsaved recording until it is saved or discarded. */
  readonly stagedTempPath: string | null;
  /**
   * True when the app was in front as the capture began, and also as the editor opened. Always true for a reopened
   * editor.
   */
  readonly restoreAppOnClose: boolean;
  /** True when the capture was sent to a chat. */
  handedToApp: boolean;
  /** True when a sign-out closes the window. It reopens when its user signs in again. */
  isPutAway: boolean;
  /** The copy on disk from which the window can be reopened. */
  readonly unsavedWork: UnsavedWork;
}
