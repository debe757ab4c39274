import { current, type PayloadAction } from '@reduxjs/toolkit';
import { isWithin } from '../../../common/isWithin';
import type { Id } from '../../server/endpoints/pathParts';
import { type OutlineChange, rebaseOutlineBlocks } from '../outline/outlineMerges';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import { type MeetingArtifacts, pendingArtifacts } from './contentState';
import { confirmOutline, lastAnswered, outlineEditOf } from './outlineEdit';

interface OfMeeting {
  meetingId: Id;
}

/** What was written of an outline on this device. */
export interface KeptOutline {
  blocks: OutlineBlock[];
  confirmed: OutlineBlock[] | null;
  sent?: OutlineChange[];
}

function show(state: NotepadDraft, meetingId: Id, outline: NotepadOutline | null): void {
  const artifacts = state.artifactsByMeeting[String(meetingId)];
  const blocks = confirmOutline(state, meetingId, outline);
  if (artifacts) artifacts.outline = blocks;
}

export const outlineReducers = {
  outlineEdited(
    state: NotepadDraft,
    { payload: { meetingId, blocks } }: PayloadAction<OfMeeting & { blocks: OutlineBlock[] }>,
  ) {
    const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
    if (!shown) return;
    const edit = outlineEditOf(state, meetingId);
    edit.confirmed ??= shown.blocks;
    shown.blocks = blocks;
    if (edit.status === 'saved' || edit.status === 'failed') edit.status = 'idle';
    edit.error = null;
  },
  /** An earlier page, or a window that has closed, has left it unsent. The note need not have been opened yet. */
  outlineRestored(
    state: NotepadDraft,
    { payload: { meetingId, blocks, confirmed, sent = [] } }: PayloadAction<OfMeeting & KeptOutline>,
  ) {
    const key = String(meetingId);
    state.artifactsByMeeting[key] ??= { ...pendingArtifacts(), loading: true };
    const artifacts = state.artifactsByMeeting[key] as MeetingArtifacts;
    const edit = outlineEditOf(state, meetingId);
    const shown = artifacts.outline;
    edit.confirmed ??= shown?.blocks ?? confirmed ?? [];
    artifacts.outline = {
      version: 1,
      ...shown,
      blocks: shown ? rebaseOutlineBlocks(blocks, confirmed ?? [], shown.blocks) : blocks,
    };
    // Two windows may have left some: a later change tells what has become of an earlier one.
    edit.sent = [...sent, ...edit.sent].sort((one, other) => one.sentAt - other.sentAt);
    edit.revision += 1;
  },
  outlineSaveStarted(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    outlineEditOf(state, meetingId).status = 'saving';
  },
  /** The outline as the server has it. */
  outlineRead(
    state: NotepadDraft,
    { payload: { meetingId, outline } }: PayloadAction<OfMeeting & { outline: NotepadOutline }>,
  ) {
    show(state, meetingId, outline);
  },
  /** From here on the server may have it. */
  outlineSent(
    state: NotepadDraft,
    { payload: { meetingId, ...change } }: PayloadAction<OfMeeting & Omit<OutlineChange, 'isAnswered'>>,
  ) {
    const edit = outlineEditOf(state, meetingId);
    edit.sent.push(change);
    edit.confirmed = change.blocks;
  },
  /** All that was sent stood at the server when it was asked. Only what was sent within some ms before is looked for again. */
  outlineSeen(
    state: NotepadDraft,
    { payload: { meetingId, askedAt, within } }: PayloadAction<OfMeeting & { askedAt: number; within: number }>,
  ) {
    const edit = outlineEditOf(state, meetingId);
    edit.sent = edit.sent.filter(({ sentAt }) => isWithin(within, sentAt, askedAt));
    if (edit.status === 'saving') edit.status = 'saved';
  },
  /** What the server has taken is its own from here on. */
  outlineLetGo(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    const edit = outlineEditOf(state, meetingId);
    edit.sent = edit.sent.filter(({ isAnswered }) => !isAnswered);
  },
  outlineSaveSucceeded(
    state: NotepadDraft,
    {
      payload: { meetingId, outline, current: isCurrent, sent },
    }: PayloadAction<
      OfMeeting & {
        outline: NotepadOutline;
        /** The person has typed nothing since it was sent. */
        current: boolean;
        sent?: readonly OutlineBlock[];
      }
    >,
  ) {
    const edit = outlineEditOf(state, meetingId);
    const change = sent && edit.sent.at(-1);
    // A later outline has been read meanwhile.
    const isOvertaken = change !== undefined && current(edit).confirmed !== current(change).blocks;
    if (change) {
      // What the server has made of it at once is its own will, and not lost. Others' words in its answer are their own.
      const base = rebaseOutlineBlocks(current(change).base, sent, outline.blocks);
      Object.assign(change, { base, blocks: outline.blocks });
      // It held all that was sent before.
      for (const each of edit.sent) each.isAnswered = true;
    }
    if (!isOvertaken) show(state, meetingId, outline);
    Object.assign(edit, { status: isCurrent ? 'saved' : 'saving', error: null });
  },
  /** Kept, the edits wait for the next attempt; else the server has refused them. */
  outlineSaveFailed(
    state: NotepadDraft,
    { payload: { meetingId, error, keep } }: PayloadAction<OfMeeting & { error: string; keep?: boolean }>,
  ) {
    const edit = outlineEditOf(state, meetingId);
    Object.assign(edit, { status: 'failed', error });
    if (keep) return;
    const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
    edit.confirmed = lastAnswered(edit);
    edit.sent = [];
    if (shown && edit.confirmed) shown.blocks = edit.confirmed;
    edit.revision += 1;
  },
  /** The AI has written one section anew, with what the person had sent of it before. */
  outlineSectionAdopted(
    state: NotepadDraft,
    { payload: { meetingId, outline } }: PayloadAction<OfMeeting & { outline: NotepadOutline; blockId: string | null }>,
  ) {
    if (!state.artifactsByMeeting[String(meetingId)]) return;
    outlineEditOf(state, meetingId).sent = [];
    show(state, meetingId, outline);
  },
};
