import type { PayloadAction } from '@reduxjs/toolkit';
import { collapseSpaces } from '../../../common/collapseSpaces';
import type { Id } from '../../server/endpoints/pathParts';
import { mergeAdoptedSection, rebaseOutlineBlocks } from '../outline/outlineMerges';
import { flattenOutlineBlocks } from '../outline/outlineTools';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import { type MeetingArtifacts, pendingArtifacts } from './contentState';
import { confirmOutline, isOutlineLocallyEdited, outlineEditOf, sameJson } from './outlineEdit';

interface OfMeeting {
  meetingId: Id;
}

const wordsOf = (blocks: readonly OutlineBlock[]) =>
  flattenOutlineBlocks(blocks).map(({ text }) => collapseSpaces(text));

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
  /** An earlier page has left it unsent. The note need not have been opened yet. */
  outlineRestored(
    state: NotepadDraft,
    {
      payload: { meetingId, blocks, confirmed },
    }: PayloadAction<OfMeeting & { blocks: OutlineBlock[]; confirmed: OutlineBlock[] | null }>,
  ) {
    const key = String(meetingId);
    state.artifactsByMeeting[key] ??= { ...pendingArtifacts(), loading: true };
    const artifacts = state.artifactsByMeeting[key] as MeetingArtifacts;
    artifacts.outline = { version: 1, ...artifacts.outline, blocks };
    const edit = outlineEditOf(state, meetingId);
    edit.confirmed = confirmed ?? [];
    edit.revision += 1;
  },
  outlineSaveStarted(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    outlineEditOf(state, meetingId).status = 'saving';
  },
  outlineSaveSucceeded(
    state: NotepadDraft,
    {
      payload: { meetingId, outline, current, sent },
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
    Object.assign(edit, { confirmed: outline.blocks, status: current ? 'saved' : 'saving', error: null });
    const artifacts = state.artifactsByMeeting[String(meetingId)];
    if (!artifacts) return;
    if (current) {
      // An editor that went on with the old words of others would write them back.
      if (artifacts.outline && !sameJson(wordsOf(artifacts.outline.blocks), wordsOf(outline.blocks)))
        edit.revision += 1;
      artifacts.outline = outline;
      return;
    }
    if (!artifacts.outline || !sent) return;
    const rebased = rebaseOutlineBlocks(artifacts.outline.blocks, sent, outline.blocks);
    if (sameJson(rebased, artifacts.outline.blocks)) return;
    artifacts.outline.blocks = rebased;
    edit.revision += 1;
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
    if (shown && edit.confirmed) shown.blocks = edit.confirmed;
    edit.revision += 1;
  },
  /** The AI has written one section anew. */
  outlineSectionAdopted(
    state: NotepadDraft,
    {
      payload: { meetingId, outline, blockId },
    }: PayloadAction<OfMeeting & { outline: NotepadOutline; blockId: string | null }>,
  ) {
    const artifacts = state.artifactsByMeeting[String(meetingId)];
    if (!artifacts) return;
    if (!artifacts.outline || !isOutlineLocallyEdited(state, meetingId)) {
      confirmOutline(state, meetingId, outline);
      artifacts.outline = outline;
      return;
    }
    const edit = outlineEditOf(state, meetingId);
    const { blocks } = artifacts.outline;
    const merged = mergeAdoptedSection(blocks, edit.confirmed ?? blocks, outline.blocks, blockId);
    edit.confirmed = outline.blocks;
    if (sameJson(merged, blocks)) return;
    artifacts.outline.blocks = merged;
    edit.revision += 1;
  },
};
