import { current, isDraft } from '@reduxjs/toolkit';
import type { Id } from '../../server/endpoints/pathParts';
import { type OutlineChange, rebaseOutlineBlocks, withSentChanges } from '../outline/outlineMerges';
import { flattenOutlineBlocks } from '../outline/outlineTools';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import type { OutlineEditState } from './editingState';

export const sameJson = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other);

export function outlineEditOf({ outlineEditByMeeting }: NotepadDraft, meetingId: Id): OutlineEditState {
  const key = String(meetingId);
  outlineEditByMeeting[key] ??= { confirmed: null, sent: [], status: 'idle', error: null, revision: 0 };
  return outlineEditByMeeting[key] as OutlineEditState;
}

interface SentOutline {
  confirmed: OutlineBlock[] | null;
  sent?: readonly OutlineChange[];
}

/** The last outline that the server is known to have had; what differs from it may be here alone. */
export const lastAnswered = ({ confirmed, sent = [] }: SentOutline): OutlineBlock[] | null =>
  sent.find(({ isAnswered }) => !isAnswered)?.base ?? confirmed;

export const hasUnsentBlocks = (kept: SentOutline & { blocks: OutlineBlock[] }): boolean =>
  !sameJson(lastAnswered(kept), kept.blocks);

/** Many comparisons follow, which take long on what is being changed. */
const plain = <Value extends object | null>(value: Value): Value =>
  isDraft(value) ? (current(value as object) as Value) : value;

/** What an editor shows of the blocks. Spaces at the end of a line are those of somebody who is still writing it. */
const linesOf = (blocks: readonly OutlineBlock[]) =>
  blocks.map(({ id, kind, text, children = [] }) => [
    [id, kind, text.trim()],
    ...flattenOutlineBlocks(children).map((child) => [child.id, child.kind, child.text.trim()]),
  ]);

/** What is shown holds words that the server wasn't sent yet. */
export function isOutlineLocallyEdited(state: NotepadDraft, meetingId: Id): boolean {
  const confirmed = state.outlineEditByMeeting[String(meetingId)]?.confirmed;
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  return Boolean(confirmed && shown && !sameJson(plain(confirmed), plain(shown.blocks)));
}

/**
 * Takes up the outline that the server has. What the person has changed since theirs began, and what the server was sent
 * and has lost, is laid over it. Gives what is to be shown.
 */
export function confirmOutline(
  state: NotepadDraft,
  meetingId: Id,
  outline: NotepadOutline | null | undefined,
): NotepadOutline | null {
  const edit = outlineEditOf(state, meetingId);
  const shown = plain(state.artifactsByMeeting[String(meetingId)]?.outline ?? null);
  const { confirmed, sent } = plain(edit);
  const isTyped = isOutlineLocallyEdited(state, meetingId);
  if (!outline && (isTyped || sent.length > 0)) return shown;
  const saved = outline ? [...withSentChanges(sent, outline.blocks)] : null;
  const blocks = saved && isTyped ? rebaseOutlineBlocks(shown?.blocks ?? [], confirmed ?? [], saved) : saved;
  edit.confirmed = saved;
  if (!sameJson(linesOf(shown?.blocks ?? []), linesOf(blocks ?? []))) edit.revision += 1;
  return outline && blocks ? { ...outline, blocks } : null;
}
