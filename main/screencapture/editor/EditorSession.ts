import type { BrowserWindow } from 'electron';
import type { EditorPayload } from '../../../common/captureRecords';
import type { UnsavedWork } from './UnsavedWork';

/** One editor window and how its content stands. */
export interface EditorSession {
  readonly window: BrowserWindow;
  readonly payload: EditorPayload;
  /** The capture exists only in this window. */
  hasUnsavedCapture: boolean;
  hasUnsavedEdits: boolean;
  /** The window was opened with edits of an earlier run, which its page has not taken up yet. */
  isDraftOpening: boolean;
  /** The person has agreed to lose the content, or could not be asked. */
  discardConfirmed: boolean;
  /** What closes the window: whoever works in it, a quit or a sign-out. Null also when it goes with a crashed browser. */
  closedBy: 'hand' | 'quit' | 'sign-out' | null;
  clipboardSynced: boolean;
  /** The file of a recording that came as bytes; it goes with the window. */
  readonly stagedTempPath: string | null;
  /** The capture began and the editor opened while this application was in front. */
  readonly restoreAppOnClose: boolean;
  /** The capture went on to a chat. */
  handedToApp: boolean;
  /** The person has signed out, and finds the window again when they are back. */
  isPutAway: boolean;
  /** What survives the window. */
  readonly unsavedWork: UnsavedWork;
}
