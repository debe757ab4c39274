import type { BrowserWindow } from 'electron';
import type { EditorPayload } from '../../../common/captureRecords';
import type { UnsavedWork } from './UnsavedWork';

/** The state of one editor window. */
export interface EditorSession {
  readonly window: BrowserWindow;
  readonly payload: EditorPayload;
  /** True until the capture itself has been saved for the first time. Later edits don't count. */
  hasUnsavedCapture: boolean;
  hasUnsavedEdits: boolean;
  /** True until the page has loaded the edits that were kept from an earlier run. */
  isDraftOpening: boolean;
  /** True when the user has agreed to lose the content, or when the prompt could not be shown. */
  discardConfirmed: boolean;
  /** Why the window closes: "hand" means that the user has closed it. Null while it is open, and after a crash. */
  closedBy: 'hand' | 'quit' | 'sign-out' | null;
  clipboardSynced: boolean;
  /** The file that holds an unsaved recording until it is saved or discarded. */
  readonly stagedTempPath: string | null;
  /**
   * True when this app was in front both when the capture began and when the editor opened. Closing the editor then
   * returns to the app. Always true for a reopened editor.
   */
  readonly restoreAppOnClose: boolean;
  /** True when the capture was sent to a chat, so that the user continues in the app. */
  handedToApp: boolean;
  /** True when the window closes because of a sign-out. It reopens when the same user signs in again. */
  isPutAway: boolean;
  /** The copy of the content on the disk, from which the window can be reopened. */
  readonly unsavedWork: UnsavedWork;
}
