import type { TidyProposal, TidyReceipt } from './tidySchemas';

export interface TidyFolder {
  driveId: string;
  /** Null for the root of the drive. */
  parentId: string | null;
  /** Name of the folder for the title. If it is empty, the title says "My Drive". */
  name: string;
  /** Null when the folder's listing is not completely loaded. */
  fileCount: number | null;
}

/** Where the user wants to have a file: in a proposed group, in another folder, or in its current one ("left"). */
export type TidyTarget =
  { kind: 'group'; key: string } | { kind: 'folder'; id: string; name: string; path: string } | { kind: 'left' };

interface TidyEdit {
  ticked?: boolean;
  target?: TidyTarget;
}

interface TidyAccessCheck {
  /** The access check is for a move to the group or folder with this key. */
  key: string;
  status: 'checking' | 'known' | 'failed';
  gains: number;
  loses: number;
  capped: boolean;
}

export interface TidyState {
  /** Null when no folder is being tidied up. */
  folder: TidyFolder | null;
  /** True while the first request for a proposal is running. */
  starting: boolean;
  proposal: TidyProposal | null;
  /** Keys of the groups and folders, in the order in which they are shown. */
  order: string[];
  /** The user's changes, keyed by file ID. */
  edits: Record<string, TidyEdit>;
  /** Names that the user has given to new folders, keyed by the group's `key`. */
  names: Record<string, string>;
  /** Results of the access checks for files that the user wants to move to another folder, keyed by file ID. */
  access: Record<string, TidyAccessCheck>;
  error: string | null;
  /** "review" shows the proposal, and "result" the files that were skipped. */
  mode: 'review' | 'result';
  applying: boolean;
  /** Identifies the request to move the files. A retry sends the same ID, so that the files aren't moved twice. */
  requestId: string | null;
  /** The result of the last tidy-up. It stays after the tool is closed, so that the user can still undo the move. */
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
