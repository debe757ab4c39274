import { current, isDraft } from '@reduxjs/toolkit';
import { isWithin } from '../../../common/isWithin';
import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { Id } from '../../server/endpoints/pathParts';
import {
  type KnownOutline,
  mergeServerOutline,
  outlinesSince,
  type RecentOutlines,
  sameOutline,
} from '../outline/knownOutlines';
import { blocksById, flattenOutlineBlocks } from '../outline/outlineTools';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import { LATEST_RESTORE_MS } from '../saving/holdsChange';
import type { NotepadDraft } from './aiNotepadState';
import type { OutlineEditState } from './editingState';

export const sameJson = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export function outlineEditOf({ outlineEditByMeeting }: NotepadDraft, meetingId: Id): OutlineEditState {
  const key = String(meetingId);
  outlineEditByMeeting[key] ??= {
    confirmed: null,
    known: [],
    missed: [],
    confirmedAt: 0,
    status: 'idle',
    error: null,
    revision: 0,
  };
  return outlineEditByMeeting[key] as OutlineEditState;
}

/** An outline with its unsent changes, as it is stored on this device. */
export interface SavedOutline {
  blocks: OutlineBlock[];
  confirmed: OutlineBlock[] | null;
  known: KnownOutline[];
}

export const memoryOf = ({ confirmed, known }: SavedOutline): RecentOutlines => ({
  confirmed: confirmed ?? [],
  known,
  missed: [],
});

/** True when the stored outline has changes that the server hasn't confirmed. */
export const hasUnsentBlocks = (kept: SavedOutline): boolean => !sameOutline(memoryOf(kept).confirmed, kept.blocks);

/** Returns a plain copy of an Immer draft, because many comparisons on the draft would be slow. */
export const plain = <Value extends object | null>(value: Value): Value =>
  isDraft(value) ? (current(value as object) as Value) : value;

/** True when this page has loaded the outline from the server. Until then, it may be showing an old copy. */
export const isOutlineLoaded = (state: NotepadDraft, meetingId: Id): boolean =>
  Boolean(
    state.outlineEditByMeeting[String(meetingId)]?.confirmedAt && state.artifactsByMeeting[String(meetingId)]?.outline,
  );

/** True when the outline has changes that the server hasn't confirmed. */
export function isOutlineLocallyEdited(state: NotepadDraft, meetingId: Id): boolean {
  const confirmed = state.outlineEditByMeeting[String(meetingId)]?.confirmed;
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  return Boolean(confirmed && shown && !sameOutline(plain(confirmed), plain(shown.blocks)));
}

/** True when changes must still be sent, or the server's outline must be checked again. */
export const isOutlineUnsettled = (state: NotepadDraft, meetingId: Id): boolean =>
  isOutlineLocallyEdited(state, meetingId) || outlineEditOf(state, meetingId).known.length > 1;

/** Assumes that the server has exactly these blocks, and forgets all earlier outlines. */
export function forgetKnownOutlines(edit: OutlineEditState, blocks: OutlineBlock[] | null = edit.confirmed): void {
  Object.assign(edit, { confirmed: blocks, known: blocks ? [{ blocks, at: 0 }] : [], missed: [] });
}

/**
 * Forgets the outlines that are older than the server's current one, so that their text can't return. Keeps newer ones,
 * because the server may not have received them yet.
 */
export function forgetOlderOutlines(edit: OutlineEditState): void {
  const { confirmed, known } = plain(edit);
  Object.assign(edit, { known: outlinesSince(known, confirmed ?? []), missed: [] });
}

/** True when the response to a later request has already arrived. */
export const isOvertaken = ({ confirmedAt }: OutlineEditState, asked: RequestNumber | undefined): boolean =>
  asked !== undefined && asked < confirmedAt;

/** Says to which request an outline from the server belongs. */
export interface OutlineRequest {
  /**
   * Sequence number of the request. If the response to a later request has already arrived, the outline is ignored.
   * Undefined if the outline must always be used.
   */
  asked?: RequestNumber;
  /** Only set when the server's outline is the response to a save: the outline that the app has sent. */
  sent?: KnownOutline;
}

/**
 * Returns the outline in a response. If the response contains none after the user has deleted all text, returns an
 * empty outline. Otherwise, the user could not undo the deletion.
 */
export const outlineOf = ({ known }: OutlineEditState, received: NotepadOutline | null | undefined) =>
  received ?? (known.some(({ blocks }) => blocks.length === 0) ? { version: 1, blocks: [] } : null);

/**
 * True when the AI has rewritten a section for the user, and all new text is from the AI. Otherwise, undoing the rewrite
 * would delete what a colleague has written meanwhile.
 */
function isOwnRewrite(state: NotepadDraft, meetingId: Id, from: OutlineBlock[], to: OutlineBlock[]): boolean {
  const isAsked = Object.values(state.sectionRevisionsByMeeting[String(meetingId)] ?? {}).some(
    ({ status, blockId }) => status === 'pending' && blockId !== null,
  );
  const known = blocksById(from);
  const changed = flattenOutlineBlocks(to).filter(({ id, text }) => known.get(id)?.text !== text);
  return isAsked && changed.length > 0 && changed.every(({ source }) => source === 'ai');
}

/** Merges the server's outline with the one on the screen, and returns the result. */
export function confirmOutline(
  state: NotepadDraft,
  meetingId: Id,
  received: NotepadOutline | null | undefined,
  { asked, sent }: OutlineRequest = {},
): NotepadOutline | null {
  const edit = outlineEditOf(state, meetingId);
  const shown = plain(state.artifactsByMeeting[String(meetingId)]?.outline ?? null);
  if (isOvertaken(edit, asked)) return shown;
  edit.confirmedAt = asked ?? edit.confirmedAt;
  const outline = outlineOf(edit, received);
  if (!outline && isOutlineUnsettled(state, meetingId)) return shown;
  // Text that was saved more than `LATEST_RESTORE_MS` ago isn't restored. Otherwise, a line that the user has deleted on
  // another device would return when this app is opened again.
  if (!edit.known.some(({ at }) => isWithin(LATEST_RESTORE_MS, at))) forgetOlderOutlines(edit);
  const { confirmed, known, missed } = plain(edit);
  if (!outline || !shown || !confirmed) {
    forgetKnownOutlines(edit, outline?.blocks ?? null);
    if (!sameOutline(shown?.blocks ?? [], outline?.blocks ?? [])) edit.revision += 1;
    return outline ?? null;
  }
  const { blocks, memory } = mergeServerOutline(shown.blocks, { confirmed, known, missed }, outline.blocks, sent);
  Object.assign(edit, memory);
  if (!sameOutline(shown.blocks, blocks)) {
    edit.revision += 1;
    if (isOwnRewrite(state, meetingId, shown.blocks, blocks)) edit.ownRevision = edit.revision;
  }
  // The server has all changes, even if the response to the last save was lost.
  const wasUnsaved = edit.status === 'saving' || !sameOutline(confirmed, shown.blocks);
  if (wasUnsaved && sameOutline(memory.confirmed, blocks)) Object.assign(edit, { status: 'saved', error: null });
  return { ...outline, blocks };
}
