import type { PayloadAction } from '@reduxjs/toolkit';
import type { RequestNumber } from '../../foundation/session/ChangeLog';
import type { Id } from '../../server/endpoints/pathParts';
import { type KnownOutline, mergeServerOutline, outlinesWithout, recentOutlines } from '../outline/knownOutlines';
import { rebaseOutlineBlocks } from '../outline/outlineMerges';
import type { NotepadOutline, OutlineBlock } from '../records/artifactRecords';
import type { NotepadDraft } from './aiNotepadState';
import { type MeetingArtifacts, pendingArtifacts } from './contentState';
import {
  confirmOutline,
  forgetKnownOutlines,
  forgetOlderOutlines,
  isOutlineLoaded,
  isOutlineLocallyEdited,
  isOvertaken,
  memoryOf,
  type OutlineRequest,
  outlineEditOf,
  outlineOf,
  plain,
  type SavedOutline,
} from './outlineEdit';

interface OfMeeting {
  meetingId: Id;
}

/** Resets the outline on the screen to the one that the server has. */
function restoreConfirmedOutline(state: NotepadDraft, meetingId: Id): void {
  const edit = outlineEditOf(state, meetingId);
  const shown = state.artifactsByMeeting[String(meetingId)]?.outline;
  forgetKnownOutlines(edit);
  if (shown && edit.confirmed) shown.blocks = edit.confirmed;
  edit.revision += 1;
}

function show(state: NotepadDraft, meetingId: Id, outline: NotepadOutline, request: OutlineRequest): void {
  const artifacts = state.artifactsByMeeting[String(meetingId)];
  const shown = confirmOutline(state, meetingId, outline, request);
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
    // If the user undoes a change and its save then fails, nothing is left to save. Otherwise, the status would stay at
    // "saving".
    if (edit.status !== 'saving' || !isOutlineLocallyEdited(state, meetingId)) edit.status = 'idle';
    edit.error = null;
  },
  /**
   * Restores unsent changes that were made before this page was loaded, or in a window that has closed. If the outline
   * was already loaded or edited in this page, the changes are merged into it.
   */
  outlineRestored(state: NotepadDraft, { payload: { meetingId, ...kept } }: PayloadAction<OfMeeting & SavedOutline>) {
    const key = String(meetingId);
    state.artifactsByMeeting[key] ??= { ...pendingArtifacts(), loading: true };
    const artifacts = state.artifactsByMeeting[key] as MeetingArtifacts;
    const edit = outlineEditOf(state, meetingId);
    const shown = plain(artifacts.outline ?? null);
    const there = plain(edit.confirmed);
    const isNewer = isOutlineLoaded(state, meetingId) || isOutlineLocallyEdited(state, meetingId);
    if (shown && there && isNewer) {
      const left = mergeServerOutline(kept.blocks, memoryOf(kept), there);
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
   * Called with the server's outline before a save. Forgets outlines that were replaced more than `within` milliseconds
   * ago, because no other device is still editing them.
   */
  outlineRead(
    state: NotepadDraft,
    {
      payload: { meetingId, outline: received, asked, askedAt, within },
    }: PayloadAction<
      OfMeeting & { outline: NotepadOutline | null; asked: RequestNumber; askedAt: number; within: number }
    >,
  ) {
    const edit = outlineEditOf(state, meetingId);
    const outline = outlineOf(edit, received);
    if (outline) show(state, meetingId, outline, { asked });
    if (edit.status === 'saving' && !isOutlineLocallyEdited(state, meetingId)) edit.status = 'saved';
    const { confirmed, known, missed } = plain(edit);
    if (confirmed) edit.known = recentOutlines({ confirmed, known, missed }, within, askedAt);
  },
  /** Called when an outline is being sent. From now on, the server may have it. */
  outlineSent(state: NotepadDraft, { payload: { meetingId, ...sent } }: PayloadAction<OfMeeting & KnownOutline>) {
    outlineEditOf(state, meetingId).known.push(sent);
  },
  /** Discards changes that the server has repeatedly accepted and then dropped, and shows the server's outline. */
  outlineGivenUp(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    restoreConfirmedOutline(state, meetingId);
    outlineEditOf(state, meetingId).status = 'saved';
  },
  outlineLetGo(state: NotepadDraft, { payload: { meetingId } }: PayloadAction<OfMeeting>) {
    forgetOlderOutlines(outlineEditOf(state, meetingId));
  },
  /**
   * Called before the AI rewrites the outline. Forgets which lines the user has deleted. Otherwise, the app would
   * delete such a line when the AI writes it again.
   */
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
        /** True when the user hasn't typed since the outline was sent. */
        current: boolean;
        sent?: KnownOutline;
        /**
         * A number taken when the response to the save arrived. Outlines that were requested earlier may lack the saved
         * text, so they are ignored.
         */
        asked?: RequestNumber;
      }
    >,
  ) {
    show(state, meetingId, outline, { asked, sent });
    Object.assign(outlineEditOf(state, meetingId), { status: isCurrent ? 'saved' : 'saving', error: null });
  },
  /**
   * With `keep`, the changes stay on the screen, and the app will try to save them again. Otherwise, the server's
   * outline replaces them.
   */
  outlineSaveFailed(
    state: NotepadDraft,
    { payload: { meetingId, error, keep } }: PayloadAction<OfMeeting & { error: string; keep?: boolean }>,
  ) {
    Object.assign(outlineEditOf(state, meetingId), { status: 'failed', error });
    if (!keep) restoreConfirmedOutline(state, meetingId);
  },
  /**
   * Called when the AI has rewritten a section of the outline. Forgets older outlines, because the new text already
   * includes the changes that the app has sent.
   */
  outlineSectionAdopted(
    state: NotepadDraft,
    {
      payload: { meetingId, outline, asked },
    }: PayloadAction<OfMeeting & { outline: NotepadOutline; blockId: string | null; asked?: RequestNumber }>,
  ) {
    const edit = outlineEditOf(state, meetingId);
    if (!state.artifactsByMeeting[String(meetingId)] || isOvertaken(edit, asked)) return;
    forgetOlderOutlines(edit);
    show(state, meetingId, outline, { asked });
  },
};
