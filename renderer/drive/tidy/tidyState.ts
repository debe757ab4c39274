import type { TidyProposal, TidyReceipt } from './tidySchemas';

/** The folder that is tidied. */
export interface TidyFolder {
  driveId: string;
  /** Null for the root of the drive. */
  parentId: string | null;
  /** Name of the folder for the title. If it is empty, the title says "My Drive". */
  name: string;
  /** Null when the listing is not completely loaded. */
  fileCount: number | null;
}

/** Where the user wants to have a file: in a proposed group, in another folder, or in its current one ("left"). */
export type TidyTarget =
  { kind: 'group'; key: string } | { kind: 'folder'; id: string; name: string; path: string } | { kind: 'left' };

/** The user's changes for one file. */
interface TidyEdit {
  ticked?: boolean;
  target?: TidyTarget;
}

/** How many people would gain or lose access to a file in the folder that the user has chosen. */
interface TidyAccessCheck {
  /** Key of the folder for which the file was checked, see `tidyFolderKey`. */
  key: string;
  status: 'checking' | 'known' | 'failed';
  gains: number;
  loses: number;
  capped: boolean;
}

export interface TidyState {
  /** Null while the tool is closed. */
  folder: TidyFolder | null;
  /** True until the server has responded for the first time. */
  starting: boolean;
  proposal: TidyProposal | null;
  /** Keys of the groups and folders, in the order in which they are shown. */
  order: string[];
  /** The user's changes, keyed by file ID. */
  edits: Record<string, TidyEdit>;
  /** Names that the user has given to new folders, keyed by group. */
  names: Record<string, string>;
  /** Who would gain or lose access to the files for which the user has chosen another folder, keyed by file ID. */
  access: Record<string, TidyAccessCheck>;
  error: string | null;
  /** "review" shows the proposal, and "result" the files that were skipped. */
  mode: 'review' | 'result';
  applying: boolean;
  /** Identifies the request to move the files. If the user retries without a change, the same ID is sent again. */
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
