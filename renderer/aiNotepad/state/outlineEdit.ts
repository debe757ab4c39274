import { current, isDraft } from '@reduxjs/toolkit';
import type { Asked } from '../../foundation/session/ChangeLog';
import type { Id } from '../../server/endpoints/pathParts';
import {
  type KnownOutline,
  type OutlineMemory,
  outlinesSince,
  sameOutline,
  takeUpOutline,
} from '../outline/knownOutlines';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { OutlineEditState } from './editingState';

export const sameJson = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export function outlineEditOf({ outlineEditByMeeting }: NotepadDraft, meetingId: Id): OutlineEditState {
  const key = String(meetingId);
  outlineEditByMeeting[key] ??= {
    ...{ confirmed: null, known: [], missed: [], answeredAt: 0 },
    ...{ status: 'idle', error: null, revision: 0 },
  };
  return outlineEditByMeeting[key] as OutlineEditState;
}

/** What was written of an outline on this device. */
export interface KeptOutline {
  blocks: OutlineBlock[];
  confirmed: OutlineBlock[] | null;
  known: KnownOutline[];
}

export const memoryOf = ({ confirmed, known }: KeptOutline): OutlineMemory => ({
  confirmed: confirmed ?? [],
  known,
  missed: [],
});

/** Whether what was kept of an outline holds words that the server isn't known to have. */
export const hasUnsentBlocks = (kept: KeptOutline): boolean => !sameOutline(memoryOf(kept).confirmed, kept.blocks);

/** Many comparisons follow, which take long on what is being changed. */
export const plain = <Value extends object | null>(value: Value): Value =>
  isDraft(value) ? (current(value as object) as Value) : value;

/** This page has read the outline, and shows it; else it may show an old copy. */
export const isOutlineRead = (state: NotepadDraft, meetingId: Id): boolean =>
  Boolean(
    state.outlineEditByMeeting[String(meetingId)]?.answeredAt && state.artifactsByMeeting[String(meetingId)]?.outline,
  );

/** What is shown holds words that the server isn't known to have. */
export function isOutlineLocallyEdited(state: NotepadDraft, meetingId: Id): boolean {
  const confirmed = state.outlineEditByMeeting[String(meetingId)]?.confirmed;
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  return Boolean(confirmed && shown && !sameOutline(plain(confirmed), plain(shown.blocks)));
}

/** Words of it are still to be sent, or to be looked for once more. */
export const isOutlineUnsettled = (state: NotepadDraft, meetingId: Id): boolean =>
  isOutlineLocallyEdited(state, meetingId) || outlineEditOf(state, meetingId).known.length > 1;

/** From here on the server has these blocks, whatever it was sent before. */
export function forgetKnownOutlines(edit: OutlineEditState, blocks: OutlineBlock[] | null = edit.confirmed): void {
  Object.assign(edit, { confirmed: blocks, known: blocks ? [{ blocks, at: 0 }] : [], missed: [] });
}

/** What the server has is its own from here on. What it was sent since may still be on its way. */
export function letGoOfOutline(edit: OutlineEditState): void {
  const { confirmed, known } = plain(edit);
  Object.assign(edit, { known: outlinesSince(known, confirmed ?? []), missed: [] });
}

/** A newer answer has come before it. */
export const isOvertaken = ({ answeredAt }: OutlineEditState, asked: Asked | undefined): boolean =>
  asked !== undefined && asked < answeredAt;

/** An outline that the server has given. */
export interface OutlineAnswer {
  /** When it was asked for; missing where nothing can have overtaken it. */
  asked?: Asked;
  /** It answers to these blocks. */
  sent?: KnownOutline;
}

/** The outline of an answer. Servers may have none once all words were taken out of it, which its writer can still undo. */
export const outlineOf = ({ known }: OutlineEditState, answer: NotepadOutline | null | undefined) =>
  answer ?? (known.some(({ blocks }) => blocks.length === 0) ? { version: 1, blocks: [] } : null);

/** Takes up the outline that the server has, and gives what is to be shown. */
export function confirmOutline(
  state: NotepadDraft,
  meetingId: Id,
  answer: NotepadOutline | null | undefined,
  { asked, sent }: OutlineAnswer = {},
): NotepadOutline | null {
  const edit = outlineEditOf(state, meetingId);
  const shown = plain(state.artifactsByMeeting[String(meetingId)]?.outline ?? null);
  if (isOvertaken(edit, asked)) return shown;
  edit.answeredAt = asked ?? edit.answeredAt;
  const outline = outlineOf(edit, answer);
  if (!outline && isOutlineUnsettled(state, meetingId)) return shown;
  const { confirmed, known, missed } = plain(edit);
  if (!outline || !shown || !confirmed) {
    forgetKnownOutlines(edit, outline?.blocks ?? null);
    if (!sameOutline(shown?.blocks ?? [], outline?.blocks ?? [])) edit.revision += 1;
    return outline ?? null;
  }
  const { blocks, memory } = takeUpOutline(shown.blocks, { confirmed, known, missed }, outline.blocks, sent);
  Object.assign(edit, memory);
  if (!sameOutline(shown.blocks, blocks)) edit.revision += 1;
  return { ...outline, blocks };
}
