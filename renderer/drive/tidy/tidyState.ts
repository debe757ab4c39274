import type { TidyProposal, TidyReceipt } from './tidySchemas';

/** The folder that is tidied. */
export interface TidyFolder {
  driveId: string;
  /** Null for the root of the drive. */
  parentId: string | null;
  /** Shown in the title. If it is empty, the title says "My Drive". */
  name: string;
  /** Null when the listing is not completely loaded. */
  fileCount: number | null;
}

/** The place that the user has chosen for a file: a proposed group, another folder, or "left" if it stays. */
export type TidyTarget =
  { kind: 'group'; key: string } | { kind: 'folder'; id: string; name: string; path: string } | { kind: 'left' };

/** The user's changes for one file. */
interface TidyEdit {
  ticked?: boolean;
  target?: TidyTarget;
}

/** How many people would gain or lose access to a file in the folder that the user has chosen. */
interface TidyAccessCheck {
  /** The review key of the folder for which the file was checked. */
  key: string;
  status: 'checking' | 'known' | 'failed';
  gains: number;
  loses: number;
  capped: boolean;
}

export interface TidyState {
  /** Null while the tool is closed. */
  folder: TidyFolder | null;
  /** True until the server's first response. */
  starting: boolean;
  proposal: TidyProposal | null;
  /** Review keys, in the order in which they are shown. */
  order: string[];
  /** Keyed by file ID. */
  edits: Record<string, TidyEdit>;
  /** Names that the user has given to new folders, keyed by group. */
  names: Record<string, string>;
  /** Keyed by file ID. */
  access: Record<string, TidyAccessCheck>;
  error: string | null;
  /** "result" shows the files that were skipped. */
  mode: 'review' | 'result';
  applying: boolean;
  /** Sent again when the user retries without a change. */
  requestId: string | null;
  /** Stays after the tool is closed, so that it can still be undone. */
  receipt: TidyReceipt | null;
  /** Names of the skipped files, keyed by ID. */
  skippedNames: Record<string, string>;
  undoing: boolean;
}

export const initialTidy = (): TidyState => ({
  folder: null,
  starting: false,
  proposal: null,
  order: [],
  edits: {},
  names: {},
  access: {},
  error: null,
  mode: 'review',
  applying: false,
  requestId: null,
  receipt: null,
  skippedNames: {},
  undoing: false,
});
