import type { TidyProposal, TidyReceipt } from './tidySchemas';

/** The folder that is tidied. */
export interface TidyFolder {
  driveId: string;
  /** Null is the drive's top level. */
  parentId: string | null;
  /** Empty at the top level. */
  name: string;
  /** Null while the listing isn't complete. */
  fileCount: number | null;
}

/** Where the person sends a file: to a group of the proposal, to a folder of their choice, or nowhere. */
export type TidyTarget =
  { kind: 'group'; key: string } | { kind: 'folder'; id: string; name: string; path: string } | { kind: 'left' };

/** What the person changed for one file. */
interface TidyEdit {
  ticked?: boolean;
  target?: TidyTarget;
}

/** Who gains or loses access to a file by the move that the person chose. */
interface TidyAccessCheck {
  /** The review key that it was asked for. */
  key: string;
  status: 'checking' | 'known' | 'failed';
  gains: number;
  loses: number;
  capped: boolean;
}

export interface TidyState {
  /** Null while the tool is closed. */
  folder: TidyFolder | null;
  /** From the opening until the first answer. */
  starting: boolean;
  proposal: TidyProposal | null;
  /** Review keys, as they are shown. */
  order: string[];
  /** By file id. */
  edits: Record<string, TidyEdit>;
  /** Names that the person gave new folders, by group key. */
  names: Record<string, string>;
  /** By file id. */
  access: Record<string, TidyAccessCheck>;
  error: string | null;
  /** "result" shows what the last moves skipped. */
  mode: 'review' | 'result';
  applying: boolean;
  /** Sent again when the same choice is tried again. */
  requestId: string | null;
  /** Outlives the tool while it can be undone. */
  receipt: TidyReceipt | null;
  /** Names of skipped files, by id. */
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
