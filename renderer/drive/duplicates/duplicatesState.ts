import type { DuplicateReceipt, DuplicateScan } from './duplicatesSchemas';

export interface DuplicateScope {
  driveId: string;
  /** Null for the root of the drive. */
  parentId: string | null;
  /** Name of the folder for the title. If it is empty, the title says "My Drive". */
  name: string;
}

/** Why a file was not moved to the trash. */
export interface DuplicateSkip {
  reason: string;
  /** The server's message for the user. */
  message: string | null;
}

/** An upload that duplicates another file in the drive. */
export interface UploadCopy {
  itemId: string;
  driveId: string;
  name: string;
  match: { id: string; name: string; parentId: string | null; path: string };
}

export interface DuplicatesState {
  /** Null while the tool is closed. */
  scope: DuplicateScope | null;
  /** True while the request to start a scan is running. */
  starting: boolean;
  scan: DuplicateScan | null;
  /** Files that the user has ticked or unticked, keyed by file ID. */
  ticks: Record<string, boolean>;
  /** ID of the file that the user wants to keep in each group, keyed by group. */
  keeps: Record<string, string>;
  /** Keys of the groups that the user has marked as no duplicates. */
  dismissed: string[];
  /** IDs of the files that were moved to the trash. */
  gone: string[];
  /** IDs of the files that are being moved to the trash. */
  sending: string[];
  /** Reasons why files were not moved, keyed by file ID. */
  skipped: Record<string, DuplicateSkip>;
  error: string | null;
  trashError: string | null;
  /** "review" shows the duplicates, and "result" the files that were skipped. */
  mode: 'review' | 'result';
  trashing: boolean;
  requestId: string | null;
  /** Identifies the files for which `requestId` was created. See `requestKeyOf`. */
  requestKey: string | null;
  trashReceiptId: string | null;
  /** The last move to the trash. It stays after the tool is closed, so that the user can still undo it. */
  receipt: DuplicateReceipt | null;
  /** Names of the skipped files, keyed by ID. */
  skippedNames: Record<string, string>;
  undoing: boolean;
  /** Uploads that duplicate another file in the drive. At most 50, the newest last. */
  uploads: UploadCopy[];
}

export const initialDuplicates = (): DuplicatesState => ({
  scope: null,
  starting: false,
  scan: null,
  ticks: {},
  keeps: {},
  dismissed: [],
  gone: [],
  sending: [],
  skipped: {},
  error: null,
  trashError: null,
  mode: 'review',
  trashing: false,
  requestId: null,
  requestKey: null,
  trashReceiptId: null,
  receipt: null,
  skippedNames: {},
  undoing: false,
  uploads: [],
});
