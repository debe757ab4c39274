import type { PayloadAction } from '@reduxjs/toolkit';
import type { Asked } from '../../foundation/session/ChangeLog';
import type { Id } from '../../server/endpoints/pathParts';
import { type KnownOutline, outlinesWithout, recentOutlines, takeUpOutline } from '../outline/knownOutlines';
import { rebaseOutlineBlocks } from '../outline/outlineMerges';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import { type MeetingArtifacts, pendingArtifacts } from './contentState';
import {
  confirmOutline,
  forgetKnownOutlines,
  isOutlineLocallyEdited,
  isOutlineRead,
  isOvertaken,
  type KeptOutline,
  letGoOfOutline,
  memoryOf,
  type OutlineAnswer,
  outlineEditOf,
  outlineOf,
  plain,
} from './outlineEdit';

interface OfMeeting {
  meetingId: Id;
}

/** What is shown goes back to what the server has. */
function putBack(state: NotepadDraft, meetingId: Id): void {
  const edit = outlineEditOf(state, meetingId);
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  forgetKnownOutlines(edit);
  if (shown && edit.confirmed) shown.blocks = edit.confirmed;
  edit.revision += 1;
}

function show(state: NotepadDraft, meetingId: Id, outline: NotepadOutline, answer: OutlineAnswer): void {
  const artifacts = state.artifactsByMeeting[String(meetingId)];
  const shown = confirmOutline(state, meetingId, outline, answer);
  if (artifacts) artifacts.outline = shown;
}

export const outlineReducers = {
  outlineEdited(
    state: NotepadDraft,
    { payload: { meetingId, blocks } }: PayloadAction<OfMeeting & { blocks: OutlineBlock[] }>,
  ) {
    const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
    if (!shown) return;
    const edit = outlineEditOf(state, meetingId);
    if (!edit.confirmed) forgetKnownOutlines(edit, shown.blocks);
    shown.blocks = blocks;
    edit.missed = [];
    if (edit.status === 'saved' || edit.status === 'failed') edit.status = 'idle';
    edit.error = null;
  },
  /**
   * An earlier page, or a window that has closed, has left it unsent. The note need not have been opened yet; else it was just
   * read, so that both texts can be brought to what the server has before they are joined.
   */
  outlineRestored(state: NotepadDraft, { payload: { meetingId, ...kept } }: PayloadAction<OfMeeting & KeptOutline>) {
    const key = String(meetingId);
    state.artifactsByMeeting[key] ??= { ...pendingArtifacts(), loading: true };
    const artifacts = state.artifactsByMeeting[key] as MeetingArtifacts;
    const edit = outlineEditOf(state, meetingId);
    const shown = plain(artifacts.outline ?? null);
    const there = plain(edit.confirmed);
    const isNewer = isOutlineRead(state, meetingId) || isOutlineLocallyEdited(state, meetingId);
    if (shown && there && isNewer) {
      const left = takeUpOutline(kept.blocks, memoryOf(kept), there);
      artifacts.outline = { ...shown, blocks: rebaseOutlineBlocks(left.blocks, there, shown.blocks) };
      edit.known = [...left.memory.known, ...plain(edit.known)];
    } else {
      artifacts.outline = { version: 1, ...shown, blocks: kept.blocks };
      Object.assign(edit, memoryOf(kept));
    }
    edit.revision += 1;
  },
  outlineSaveStarted(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    outlineEditOf(state, meetingId).status = 'saving';
  },
  /**
   * The outline as the server has it, read before a save. What was sent longer than some ms ago isn't remembered any more, nor
   * what it had taken the place of.
   */
  outlineRead(
    state: NotepadDraft,
    {
      payload: { meetingId, outline: answer, asked, askedAt, within },
    }: PayloadAction<OfMeeting & { outline: NotepadOutline | null; asked: Asked; askedAt: number; within: number }>,
  ) {
    const edit = outlineEditOf(state, meetingId);
    const outline = outlineOf(edit, answer);
    if (outline) show(state, meetingId, outline, { asked });
    if (edit.status === 'saving' && !isOutlineLocallyEdited(state, meetingId)) edit.status = 'saved';
    const { confirmed, known, missed } = plain(edit);
    if (confirmed) edit.known = recentOutlines({ confirmed, known, missed }, within, askedAt);
  },
  /** From here on the server may have it. */
  outlineSent(state: NotepadDraft, { payload: { meetingId, ...sent } }: PayloadAction<OfMeeting & KnownOutline>) {
    outlineEditOf(state, meetingId).known.push(sent);
  },
  /** What the server has given up again and again after taking it is its own affair. */
  outlineGivenUp(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    putBack(state, meetingId);
    outlineEditOf(state, meetingId).status = 'saved';
  },
  outlineLetGo(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    letGoOfOutline(outlineEditOf(state, meetingId));
  },
  /** The AI writes anew what people have taken out. What they have written may still be written over. */
  outlineLeftToAi(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    const edit = outlineEditOf(state, meetingId);
    const { confirmed, known } = plain(edit);
    edit.known = outlinesWithout(known, confirmed ?? []);
  },
  outlineSaveSucceeded(
    state: NotepadDraft,
    {
      payload: { meetingId, outline, current: isCurrent, sent, asked },
    }: PayloadAction<
      OfMeeting & {
        outline: NotepadOutline;
        /** The person has typed nothing since it was sent. */
        current: boolean;
        sent?: KnownOutline;
        /** The moment of the answer: no reading that was begun before says more. */
        asked?: Asked;
      }
    >,
  ) {
    show(state, meetingId, outline, { asked, sent });
    Object.assign(outlineEditOf(state, meetingId), { status: isCurrent ? 'saved' : 'saving', error: null });
  },
  /** Kept, the edits wait for the next attempt; else the server has refused them. */
  outlineSaveFailed(
    state: NotepadDraft,
    { payload: { meetingId, error, keep } }: PayloadAction<OfMeeting & { error: string; keep?: boolean }>,
  ) {
    Object.assign(outlineEditOf(state, meetingId), { status: 'failed', error });
    if (!keep) putBack(state, meetingId);
  },
  /** The AI has written one section anew, with what the person had sent of it before. */
  outlineSectionAdopted(
    state: NotepadDraft,
    {
      payload: { meetingId, outline, asked },
    }: PayloadAction<OfMeeting & { outline: NotepadOutline; blockId: string | null; asked?: Asked }>,
  ) {
    const edit = outlineEditOf(state, meetingId);
    if (!state.artifactsByMeeting[String(meetingId)] || isOvertaken(edit, asked)) return;
    letGoOfOutline(edit);
    show(state, meetingId, outline, { asked });
  },
};
