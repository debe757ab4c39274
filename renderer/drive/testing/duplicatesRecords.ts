/*
 * Builds complete duplicate groups, scans and receipts for tests, so that a test states only the
 * values it is about.
 */
import type { DuplicateFile, DuplicateGroup, DuplicateReceipt, DuplicateScan } from '../duplicates/duplicatesSchemas';

/** Returns a group of duplicates. `files` contains what differs from the default file, keyed by file ID. */
export const aGroup = (kind: string, files: Record<string, Partial<DuplicateFile>>): DuplicateGroup => ({
  key: kind,
  kind,
  files: Object.entries(files).map(([id, changes]) => ({
    id,
    name: `${id}.txt`,
    byte_size: 10,
    in_scope: true,
    shared_link_count: 0,
    share_count: 0,
    stored_bytes_shared: false,
    ...changes,
  })),
});

/**
 * A finished scan by default. Its file counts are fixed and don't follow from the groups passed
 * in.
 */
export const aScan = (...groups: DuplicateGroup[]): DuplicateScan => ({
  id: 'scan',
  status: 'ready',
  drive_id: '1',
  uses_contents: true,
  files_total: 9,
  files_checked: 9,
  capped: false,
  groups,
});

/**
 * By default nothing was trashed or skipped, so a test adds the entries it needs.
 */
export const aReceipt = (changes: Partial<DuplicateReceipt> = {}): DuplicateReceipt => ({
  id: 'receipt',
  scan_id: 'scan',
  status: 'done',
  trashed: [],
  skipped: [],
  ...changes,
});
