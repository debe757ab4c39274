import type { DuplicateReceipt, DuplicateScan } from './duplicatesSchemas';

/** The folder in which duplicates are looked for. */
export interface DuplicateScope {
  driveId: string;
  /** Null is the drive's top level. */
  parentId: string | null;
  /** Empty at the top level. */
  name: string;
}

/** Why a file was left alone. */
export interface DuplicateSkip {
  reason: string;
  /** The server's own text for people. */
  message: string | null;
}

/** A file just uploaded that the drive already had. */
export interface UploadCopy {
  itemId: string;
  driveId: string;
  name: string;
  match: { id: string; name: string; parentId: string | null; path: string };
}

export interface DuplicatesState {
  /** Null while the tool is closed. */
  scope: DuplicateScope | null;
  /** From the opening until the first answer. */
  starting: boolean;
  scan: DuplicateScan | null;
  /** The person's, by file id. */
  ticks: Record<string, boolean>;
  /** The copy that the person keeps, by the key of its group. */
  keeps: Record<string, string>;
  /** Groups that are no duplicates. */
  dismissed: string[];
  /** Files that lie in the trash by now. */
  gone: string[];
  /** Files on their way to the trash. */
  sending: string[];
  /** By file id. */
  skipped: Record<string, DuplicateSkip>;
  error: string | null;
  trashError: string | null;
  /** "result" shows what was left alone. */
  mode: 'review' | 'result';
  trashing: boolean;
  requestId: string | null;
  /** The choice that `requestId` was made for. */
  requestKey: string | null;
  trashReceiptId: string | null;
  /** Outlives the tool while it can be undone. */
  receipt: DuplicateReceipt | null;
  /** Names of skipped files, by id. */
  skippedNames: Record<string, string>;
  undoing: boolean;
  /** At most 50, the newest last. */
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
