import type { BrowserWindow } from 'electron';
import type { EditorPayload } from '../../../common/captureRecords';
import type { UnsavedWork } from './UnsavedWork';

export interface EditorSession {
  readonly window: BrowserWindow;
  readonly payload: EditorPayload;
  /** True until the capture has been saved for the first time. */
  hasUnsavedCapture: boolean;
  hasUnsavedEdits: boolean;
  /** True while a reopened editor loads the user's earlier edits. */
  isDraftOpening: boolean;
  /**
   * True when the user has agreed to lose the content, or when the question could not be shown, because the window must
   * still close.
   */
  discardConfirmed: boolean;
  /** Why the window closes: "hand" means that the user has closed it. Null while it is open, and after a crash. */
  closedBy: 'hand' | 'quit' | 'sign-out' | null;
  clipboardSynced: boolean;
  /** The file that holds an unsaved recording until it is saved or discarded. */
  readonly stagedTempPath: string | null;
  /** True when closing the editor returns the user to this app, and not to another program. */
  readonly restoreAppOnClose: boolean;
  /** True when the capture was sent to a chat. Closing the editor then returns the user to this app. */
  handedToApp: boolean;
  /**
   * True when the window closes because of a sign-out. If it has unsaved content, it reopens when the same user signs
   * in again.
   */
  isPutAway: boolean;
  /** Keeps a copy of the content on the disk, from which the window can be reopened. */
  readonly unsavedWork: UnsavedWork;
}
