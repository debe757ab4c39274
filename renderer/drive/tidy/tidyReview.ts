import { canUndoDriveReceipt } from '../jobs/receiptRules';
import { STAYS_KEY, targetKeyOf, tidyDestinationKind, usableGroups } from './tidyGroups';
import type { TidyApplyGroup, TidyGroup, TidyProposal, TidyReceipt } from './tidySchemas';
import type { TidyState, TidyTarget } from './tidyState';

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
  /** True when the user has chosen the folder. False when the server has proposed it. */
  picked: boolean;
  /** Null for a folder that doesn't exist yet. */
  folderId: string | null;
  /** For a new folder, the proposed name or the one that the user has typed. */
  name: string;
  path: string;
  reason: string;
  /** True when the files were grouped by their names only, not by their contents. */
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
  /** Files that stay in their folder. */
  left: TidyReviewLeftRow[];
  moveCount: number;
  canMove: boolean;
}

type ReviewAccess = TidyReviewRow['access'];

const noChange: ReviewAccess = { status: 'known', gains: 0, loses: 0, capped: false };
const unknownChange: ReviewAccess = { ...noChange, status: 'failed' };

const changesAccess = ({ status, gains, loses }: ReviewAccess): boolean => status === 'known' && gains + loses > 0;

/**
 * A file of the proposal, before the user's changes. `home` is the key of the proposed group, or `STAYS_KEY` if the file
 * stays.
 */
interface PlacedFile {
  id: string;
  name: string;
  home: string;
  /** How many people would gain or lose access if the file is moved to `home`. */
  access: ReviewAccess;
  why: string | null;
}

/**
 * Returns all files of the proposal, with or without a group. While the proposal is being prepared, the server may put a
 * file into another group. The file then stays in the group in which the user has already seen it.
 */
function filesOf({ groups, left }: TidyProposal, usable: Map<string, TidyGroup>): PlacedFile[] {
  const grouped = groups.flatMap(({ key, items }) => {
    const home = usable.has(key) ? key : STAYS_KEY;
    return items.map(({ id, name, access }): PlacedFile => {
      return { id, name, home, access: { status: 'known', ...access }, why: null };
    });
  });
  const others = left.map(({ id, name, why }): PlacedFile => {
    return { id, name, home: STAYS_KEY, access: noChange, why: why ?? null };
  });
  const files = new Map<string, PlacedFile>();
  for (const file of [...grouped, ...others]) if (!files.has(file.id)) files.set(file.id, file);
  return [...files.values()];
}

function accessOf(file: PlacedFile, key: string, { access }: TidyState, usable: Map<string, TidyGroup>): ReviewAccess {
  if (key === file.home) return file.access;
  const group = usable.get(key);
  if (group && tidyDestinationKind(group) === 'new') return noChange;
  const check = access[file.id];
  if (check?.key !== key) return unknownChange;
  const { status, gains, loses, capped } = check;
  return { status, gains, loses, capped };
}

/**
 * Returns the row of a file. By default, a file is not ticked if the move would change who can open it. Until this is
 * known, it can't be ticked.
 */
function rowOf({ id, name }: PlacedFile, access: ReviewAccess, ticked: boolean | undefined): TidyReviewRow {
  const isChange = changesAccess(access);
  return { id, name, access, changesAccess: isChange, ticked: access.status === 'known' && (ticked ?? !isChange) };
}

const isSameName = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

function nameErrorOf(name: string, others: string[]): TidyReviewGroup['nameError'] {
  if (!name.trim()) return 'empty';
  return others.some((other) => isSameName(other, name)) ? 'taken' : null;
}

type Placed = Pick<TidyReviewGroup, 'rows' | 'holdsAccessChange'>;

function proposedGroup(group: TidyGroup, placed: Placed, names: Map<string, string>, taken: string[]): TidyReviewGroup {
  const { key, destination, reason, basis } = group;
  const newName = names.get(key);
  const isNew = newName !== undefined;
  const otherNames = [...names].flatMap(([other, name]) => (other === key ? [] : [name]));
  return {
    key,
    kind: isNew ? 'new' : 'existing',
    picked: false,
    folderId: isNew ? null : (destination.id ?? null),
    name: newName ?? destination.name,
    path: destination.path ?? '',
    reason: reason ?? '',
    byNames: basis === 'names',
    nameError: isNew ? nameErrorOf(newName, [...taken, ...otherNames]) : null,
    ...placed,
  };
}

const chosenGroup = (key: string, { id, name, path }: FolderTarget, placed: Placed): TidyReviewGroup => ({
  key,
  kind: 'existing',
  picked: true,
  folderId: id,
  name,
  path,
  reason: '',
  byNames: false,
  nameError: null,
  ...placed,
});

type FolderTarget = Extract<TidyTarget, { kind: 'folder' }>;

/**
 * Applies the user's changes to the proposal and returns what would happen to each file. `folderNames` contains the
 * names that a new folder can't have.
 */
export function buildTidyReview(tidy: TidyState, folderNames: string[] = []): TidyReview {
  const { proposal, edits, order, applying } = tidy;
  if (!proposal) return { groups: [], left: [], moveCount: 0, canMove: false };
  const usable = usableGroups(proposal);
  const rows = new Map<string, TidyReviewRow[]>([...usable.keys()].map((key) => [key, []]));
  const chosen = new Map<string, FolderTarget>();
  const left: TidyReviewLeftRow[] = [];

  for (const file of filesOf(proposal, usable)) {
    const { ticked, target } = edits[file.id] ?? {};
    const key = targetKeyOf(target, usable) ?? file.home;
    if (key === STAYS_KEY) {
      const isHome = file.home === STAYS_KEY;
      left.push({ id: file.id, name: file.name, why: isHome ? file.why : null, byPerson: !isHome });
      continue;
    }
    if (target?.kind === 'folder') chosen.set(key, target);
    const placed = rows.get(key) ?? [];
    placed.push(rowOf(file, accessOf(file, key, tidy, usable), ticked));
    rows.set(key, placed);
  }

  const newGroups = [...usable.values()].filter((group) => tidyDestinationKind(group) === 'new');
  const names = new Map(newGroups.map(({ key, destination }) => [key, tidy.names[key] ?? destination.name]));
  const groups = [...new Set([...order, ...rows.keys()])].flatMap((key) => {
    const held = rows.get(key);
    if (!held) return [];
    const placed = { rows: held, holdsAccessChange: held.some((row) => row.changesAccess) };
    const group = usable.get(key);
    if (group) return [proposedGroup(group, placed, names, folderNames)];
    const target = chosen.get(key);
    return target ? [chosenGroup(key, target, placed)] : [];
  });

  const moving = groups.map((group) => ({ group, count: group.rows.filter(({ ticked }) => ticked).length }));
  const moveCount = moving.reduce((sum, { count }) => sum + count, 0);
  const isBlocked = moving.some(({ group, count }) => count > 0 && group.nameError);
  return { groups, left, moveCount, canMove: moveCount > 0 && !applying && proposal.status === 'ready' && !isBlocked };
}

export function tidyApplyGroups({ groups }: TidyReview, parentId: string | null): TidyApplyGroup[] {
  return groups.flatMap(({ kind, name, folderId, rows }): TidyApplyGroup[] => {
    const items = rows
      .filter(({ ticked }) => ticked)
      .map((row) => (row.changesAccess ? { id: row.id, confirm_access: true as const } : { id: row.id }));
    if (items.length === 0) return [];
    if (kind === 'new') return [{ destination: { kind, name: name.trim(), parent_id: parentId }, items }];
    return folderId ? [{ destination: { kind, id: folderId }, items }] : [];
  });
}

export const canUndoTidy = (receipt: TidyReceipt | null, now = Date.now()): boolean =>
  canUndoDriveReceipt(receipt, receipt?.moved.length ?? 0, now);
