import type { DuplicateGroup, DuplicateReceipt, DuplicateTrashItem } from './duplicatesSchemas';
import type { DuplicateSkip, DuplicatesState } from './duplicatesState';

export type DuplicateKind = 'identical' | 'same_text' | 'similar';

export interface DuplicateReviewRow {
  id: string;
  name: string;
  path: string;
  byteSize: number | null;
  updatedAt: string | null;
  /** False for a copy outside the scanned folder. */
  inScope: boolean;
  links: number;
  shares: number;
  shared: boolean;
  storedBytesShared: boolean;
  /** The copy that its group keeps. */
  keep: boolean;
  /** It goes to the trash. */
  ticked: boolean;
  /** Why it can't be ticked. */
  locked: 'sending' | 'keep' | 'last' | null;
  skipped: DuplicateSkip | null;
}

export interface DuplicateReviewGroup {
  key: string;
  kind: DuplicateKind;
  similarity: number | null;
  rows: DuplicateReviewRow[];
}

export interface DuplicatesReview {
  /** One for each kind, also when it has no groups. */
  sections: Array<{ kind: DuplicateKind; groups: DuplicateReviewGroup[] }>;
  groupCount: number;
  moveCount: number;
  /** What comes free. */
  moveBytes: number;
  tooMany: boolean;
  canMove: boolean;
}

/* Not built yet: an empty review. */

export const duplicateKeptId = (_duplicates: DuplicatesState, _group: DuplicateGroup): string | null => null;

export const buildDuplicatesReview = (_duplicates: DuplicatesState): DuplicatesReview => ({
  sections: (['identical', 'same_text', 'similar'] as const).map((kind) => ({ kind, groups: [] })),
  groupCount: 0,
  moveCount: 0,
  moveBytes: 0,
  tooMany: false,
  canMove: false,
});

export const canTickDuplicate = (_duplicates: DuplicatesState, _fileId: string): boolean => false;

export const duplicateTrashItems = (_review: DuplicatesReview): DuplicateTrashItem[] => [];

/** By file id. */
export const duplicateFileNames = (_duplicates: DuplicatesState): Record<string, string> => ({});

export const canUndoDuplicates = (_receipt: DuplicateReceipt | null, _now = Date.now()): boolean => false;
