import { canUndoDriveReceipt } from '../jobs/receiptRules';
import type { DuplicateFile, DuplicateGroup, DuplicateReceipt, DuplicateTrashItem } from './duplicatesSchemas';
import type { DuplicateSkip, DuplicatesState } from './duplicatesState';

type DuplicateKind = 'identical' | 'same_text' | 'similar';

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
  /** True for the copy that stays when the others of its group are moved to the trash. */
  keep: boolean;
  /** True when the user wants to move the file to the trash. */
  ticked: boolean;
  /** Why the file can't be ticked. Null when it can. */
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
  /** One section for each kind of duplicates, even if it contains no groups. */
  sections: Array<{ kind: DuplicateKind; groups: DuplicateReviewGroup[] }>;
  groupCount: number;
  moveCount: number;
  /** The bytes that are freed by removing the ticked files. */
  moveBytes: number;
  tooMany: boolean;
  canMove: boolean;
}

/** The server accepts at most this many files in one request. */
const MOST_AT_ONCE = 1000;

const kinds: readonly DuplicateKind[] = ['identical', 'same_text', 'similar'];
const kindOf = ({ kind }: DuplicateGroup): DuplicateKind => kinds.find((each) => each === kind) ?? 'similar';

const isShared = (file: DuplicateFile) => file.shared_link_count > 0 || file.share_count > 0;

const presentFiles = ({ files }: DuplicateGroup, gone: ReadonlySet<string>) => files.filter(({ id }) => !gone.has(id));

/** Returns when the file was created. A missing or invalid time counts as the latest. */
const madeAt = ({ created_at }: DuplicateFile): number => {
  const time = Date.parse(created_at ?? '');
  return Number.isNaN(time) ? Number.MAX_VALUE : time;
};

/**
 * Sorts the copy that should be kept to the front. Prefers shared copies, then copies inside a folder to those at the
 * top level of the drive, then older copies.
 */
const byWorth = (one: DuplicateFile, other: DuplicateFile): number =>
  Number(isShared(other)) - Number(isShared(one)) ||
  Number(Boolean(other.parent_id)) - Number(Boolean(one.parent_id)) ||
  madeAt(one) - madeAt(other);

function keptIdOf(group: DuplicateGroup, keeps: DuplicatesState['keeps'], gone: ReadonlySet<string>): string | null {
  if (group.kind !== 'identical') return null;
  const files = presentFiles(group, gone);
  const kept =
    files.find(({ id }) => id === keeps[group.key]) ??
    files.find(({ suggested }) => suggested === 'keep') ??
    files.toSorted(byWorth)[0];
  return kept?.id ?? null;
}

/** Returns the ID of the copy that stays in a group of identical files. Null for all other groups. */
export const duplicateKeptId = ({ keeps, gone }: DuplicatesState, group: DuplicateGroup): string | null =>
  keptIdOf(group, keeps, new Set(gone));

interface ShownGroup {
  group: DuplicateGroup;
  files: DuplicateFile[];
}

/**
 * True for a copy that is ticked by default if the user keeps another one, even if the server suggests to keep this
 * copy.
 */
const isExtraCopy = ({ kind }: DuplicateGroup, file: DuplicateFile): boolean =>
  kind === 'identical' && file.in_scope && !isShared(file) && (file.suggested === 'trash' || file.suggested === 'keep');

/** IDs of the files that are kept, ticked or being moved. A file has the same status in all its groups. */
interface Fates {
  sending: ReadonlySet<string>;
  kept: ReadonlySet<string>;
  ticked: ReadonlySet<string>;
  /** Files that must stay, because all other files of their group are ticked. */
  last: ReadonlySet<string>;
}

function fatesOf(groups: ShownGroup[], { ticks, keeps, sending: sent, gone }: DuplicatesState): Fates {
  const sending = new Set(sent);
  const goneIds = new Set(gone);
  const kept = new Set<string>();
  const ticked = new Set<string>();
  for (const { group, files } of groups) {
    const keptId = keptIdOf(group, keeps, goneIds);
    if (keptId !== null) kept.add(keptId);
    for (const file of files) if (ticks[file.id] ?? isExtraCopy(group, file)) ticked.add(file.id);
  }
  for (const id of [...kept, ...sending]) ticked.delete(id);
  const isFree = ({ id }: DuplicateFile) => !ticked.has(id) && !sending.has(id);
  // At least one file of each group must stay, even if all of them are ticked.
  for (const { files } of groups) {
    const first = files.some(isFree) ? undefined : files.find(({ id }) => !sending.has(id));
    if (first) ticked.delete(first.id);
  }
  const last = new Set<string>();
  for (const { files } of groups) {
    const [only, another] = files.filter(isFree);
    if (only && !another) last.add(only.id);
  }
  return { sending, kept, ticked, last };
}

function lockOf(id: string, { sending, kept, last }: Fates): DuplicateReviewRow['locked'] {
  if (sending.has(id)) return 'sending';
  if (kept.has(id)) return 'keep';
  return last.has(id) ? 'last' : null;
}

function toRow(file: DuplicateFile, skipped: DuplicateSkip | null, fates: Fates): DuplicateReviewRow {
  const { id } = file;
  return {
    id,
    name: file.name,
    path: file.path ?? '',
    byteSize: file.byte_size ?? null,
    updatedAt: file.updated_at ?? null,
    inScope: file.in_scope,
    links: file.shared_link_count,
    shares: file.share_count,
    shared: isShared(file) || skipped?.reason === 'shared_not_confirmed',
    storedBytesShared: file.stored_bytes_shared,
    keep: fates.kept.has(id),
    ticked: fates.ticked.has(id),
    locked: lockOf(id, fates),
    skipped,
  };
}

/** Returns the groups that still contain several files. Groups that the user has dismissed are left out. */
function shownGroups({ scan, dismissed, gone }: DuplicatesState): ShownGroup[] {
  const dismissedKeys = new Set(dismissed);
  const goneIds = new Set(gone);
  return (scan?.groups ?? [])
    .filter(({ key }) => !dismissedKeys.has(key))
    .map((group) => ({ group, files: presentFiles(group, goneIds) }))
    .filter(({ files }) => files.length > 1);
}

/** Leaves each file only in its first group, so that the file is counted and sent to the server only once. */
function rowsOnce(groups: DuplicateReviewGroup[]): DuplicateReviewGroup[] {
  const seen = new Set<string>();
  return groups.map((group) => {
    const rows = group.rows.filter(({ id }) => !seen.has(id));
    for (const { id } of rows) seen.add(id);
    return { ...group, rows };
  });
}

/**
 * Returns the bytes that are freed by removing the ticked files. If the server stores several copies only once, their
 * bytes are only freed when all of them are removed.
 */
function freedBytes({ rows }: DuplicateReviewGroup): number {
  const sizeOf = ({ byteSize }: DuplicateReviewRow) => byteSize ?? 0;
  const own = rows.filter(({ ticked, storedBytesShared }) => ticked && !storedBytesShared);
  const sharing = rows.filter(({ storedBytesShared }) => storedBytesShared);
  const shared = sharing.every(({ ticked }) => ticked) ? Math.max(0, ...sharing.map(sizeOf)) : 0;
  return own.reduce((sum, row) => sum + sizeOf(row), shared);
}

export function buildDuplicatesReview(duplicates: DuplicatesState): DuplicatesReview {
  const { scan, skipped, trashing, undoing } = duplicates;
  const shown = shownGroups(duplicates);
  const fates = fatesOf(shown, duplicates);
  const groups = shown.map(({ group, files }): DuplicateReviewGroup => {
    const rows = files.map((file) => toRow(file, skipped[file.id] ?? null, fates));
    return { key: group.key, kind: kindOf(group), similarity: group.similarity ?? null, rows };
  });
  const sections = kinds.map((kind) => ({ kind, groups: groups.filter((group) => group.kind === kind) }));
  const moveCount = fates.ticked.size;
  const tooMany = moveCount > MOST_AT_ONCE;
  return {
    sections,
    groupCount: groups.length,
    moveCount,
    moveBytes: rowsOnce(sections.flatMap((section) => section.groups)).reduce((sum, each) => sum + freedBytes(each), 0),
    tooMany,
    canMove: moveCount > 0 && !tooMany && !trashing && !undoing && isLiveScan(scan),
  };
}

/** True while the scan is running or its results are valid. */
export const isLiveScan = (scan: { status: string } | null): boolean =>
  scan?.status === 'preparing' || scan?.status === 'ready';

export function canTickDuplicate(duplicates: DuplicatesState, fileId: string): boolean {
  const shown = shownGroups(duplicates);
  const isShown = shown.some(({ files }) => files.some(({ id }) => id === fileId));
  return isShown && lockOf(fileId, fatesOf(shown, duplicates)) === null;
}

export const duplicateTrashItems = ({ sections }: DuplicatesReview): DuplicateTrashItem[] =>
  rowsOnce(sections.flatMap(({ groups }) => groups)).flatMap(({ key, rows }) =>
    rows
      .filter(({ ticked }) => ticked)
      .map(({ id, shared }) => ({ id, group_key: key, ...(shared && { confirm_shared: true as const }) })),
  );

/** Returns the file names, keyed by file ID. */
export const duplicateFileNames = ({ scan }: DuplicatesState): Record<string, string> =>
  Object.fromEntries((scan?.groups ?? []).flatMap(({ files }) => files.map(({ id, name }) => [id, name])));

export const canUndoDuplicates = (receipt: DuplicateReceipt | null, now = Date.now()): boolean =>
  canUndoDriveReceipt(receipt, receipt?.trashed.length ?? 0, now);
