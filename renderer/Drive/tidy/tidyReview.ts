import type { TidyApplyGroup, TidyGroup, TidyReceipt } from './tidySchemas';
import type { TidyState } from './tidyState';

export interface TidyReviewRow {
  id: string;
  name: string;
  ticked: boolean;
  access: { status: 'known' | 'checking' | 'failed'; gains: number; loses: number; capped: boolean };
  changesAccess: boolean;
}

export interface TidyReviewGroup {
  key: string;
  kind: 'new' | 'existing';
  /** The person chose the folder; the proposal didn't. */
  picked: boolean;
  /** Null for a folder that is still to be made. */
  folderId: string | null;
  /** Of a new folder: as typed. */
  name: string;
  path: string;
  reason: string;
  /** The files were put together by their names alone. */
  byNames: boolean;
  rows: TidyReviewRow[];
  nameError: 'empty' | 'taken' | null;
  holdsAccessChange: boolean;
}

export interface TidyReviewLeftRow {
  id: string;
  name: string;
  why: string | null;
  byPerson: boolean;
}

export interface TidyReview {
  groups: TidyReviewGroup[];
  /** Files that stay where they are. */
  left: TidyReviewLeftRow[];
  moveCount: number;
  canMove: boolean;
}

/* Not built yet: an empty review. */

export const tidyFolderKey = (folderId: string): string => `folder:${folderId}`;

export const tidyDestinationKind = (_group: TidyGroup): 'new' | 'existing' | null => null;

export const buildTidyReview = (_tidy: TidyState, _folderNames: string[] = []): TidyReview => ({
  groups: [],
  left: [],
  moveCount: 0,
  canMove: false,
});

export const tidyApplyGroups = (_review: TidyReview, _parentId: string | null): TidyApplyGroup[] => [];

/** By file id. */
export const tidyItemNames = (_tidy: TidyState): Record<string, string> => ({});

export const canUndoTidy = (_receipt: TidyReceipt | null, _now = Date.now()): boolean => false;
