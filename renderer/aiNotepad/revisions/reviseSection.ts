/*
 * Sends the request for a rewrite and keeps the revision of its slot in step with the answer. The
 * slot is first marked as requested, with no revision ID yet, and is then either settled at once
 * or given the ID of a rewrite that goes on in the background. Push events that overtake the
 * answer are parked in `revisionWaits` and replayed once the outcome is in the store. After a
 * sign-out, nothing more is dispatched.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import {
  sectionReviseSent,
  sectionRevisionAccepted,
  sectionRevisionDismissed,
  sectionRevisionRequested,
  sectionRevisionSettled,
  sectionSaveFailed,
  sectionSaveStarted,
} from '../aiNotepadSlice';
import { selectSectionRevision } from '../notepadSelectors';
import type { RevisionAction, SectionName } from '../records/sectionRecords';
import { flushOutlineSave } from '../saving/saveOutline';
import { forgetSavedSection } from '../saving/saveSection';
import { AiNotepadApiError, apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import { applySectionSaveResult } from './applySectionSaveResult';
import { checkLater } from './checkRevision';
import { forgetAssumed, type RevisionSlot, stopCheck, takeParked } from './revisionWaits';
import { sectionRevised } from './sectionRevised';

/**
 * Errors that don't come from the API have no code here and fall through to `apiErrorMessage`. An
 * empty message becomes undefined, and the caller then leaves out the `error` key.
 */
function errorText(failure: unknown): string | undefined {
  const code = failure instanceof AiNotepadApiError ? failure.code : '';
  if (code === 'block_not_found' || code === 'block_id_required')
    return translator.__('ai_notepad_rewrite_error_block_not_found');
  if (code === 'revision_not_applicable') return translator.__('ai_notepad_rewrite_error_not_applicable');
  return apiErrorMessage(failure) || undefined;
}

/**
 * Handles push events that arrived before the response to the request for the rewrite. Returns true if one of them is
 * about `revisionId`.
 */
const hearParked =
  (slot: RevisionSlot, revisionId: string | null = null): AppThunk<boolean> =>
  (dispatch) => {
    // Taking the events also removes them. Callers must first settle, dismiss or accept the
    // revision: while it is pending without an ID, `sectionRevised` would just park the events
    // again.
    const events = takeParked(slot);
    for (const event of events) void dispatch(sectionRevised(slot.meetingId, event));
    return events.some((event) => String(event.revision_id) === revisionId);
  };

/**
 * Asks the AI to rewrite a section. Returns true when the server has accepted the request, even if the AI is still
 * writing.
 */
export const reviseSection =
  (
    meetingId: Id,
    section: SectionName,
    action: RevisionAction,
    instructions: string | null = null,
    options: { blockId?: string | null } = {},
  ): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isOutline = section === 'outline';
    // A block ID counts only in the outline. `sectionRevised` follows the same rule, so both build
    // the same slot for one rewrite.
    const slot: RevisionSlot = { meetingId, section, blockId: isOutline ? (options.blockId ?? null) : null };
    if (!isOutline) forgetSavedSection(meetingId, section);
    stopCheck(slot);
    // A late failure of the previous rewrite must not reopen the slot after this one has begun.
    forgetAssumed(slot);
    dispatch(sectionRevisionRequested({ ...slot, action, instructions, startedAt: Date.now() }));
    if (!isOutline) dispatch(sectionSaveStarted({ meetingId, section, revising: true }));
    try {
      // If this flush throws, the rewrite isn't requested, and the code below treats it like a
      // failed request.
      if (isOutline) await dispatch(flushOutlineSave(meetingId));
      if (!stillSignedIn()) return false;
      const { sessionId } = getState().auth;
      const { blockId } = slot;
      const outcome = await aiNotepadService.reviseMeetingSection(
        sessionId,
        meetingId,
        section,
        action,
        instructions,
        blockId,
      );
      if (!outcome) throw new Error('reviseMeetingSection returned no response');
      // The server has taken the request, so the result is true, but the store no longer belongs
      // to the session that asked.
      if (!stillSignedIn()) return true;
      if (outcome.kind === 'applied') {
        applySectionSaveResult(dispatch, meetingId, section, outcome.response);
        dispatch(sectionRevisionSettled({ ...slot, outcome: 'applied' }));
        dispatch(hearParked(slot));
        return true;
      }
      const { revisionId } = outcome;
      if (!isOutline) dispatch(sectionReviseSent({ meetingId, section }));
      dispatch(sectionRevisionAccepted({ ...slot, revisionId }));
      log.info('[aiNotepad/revise] rewriting in the background', meetingId, section, revisionId);
      // A check is scheduled only if no parked event was about this revision. For example, a
      // parked event with `revision_id` 9 matches the revision ID '9', and no timer is started.
      if (!dispatch(hearParked(slot, revisionId))) dispatch(checkLater(slot, revisionId));
      return true;
    } catch (failure) {
      log.error('[aiNotepad/reviseSection]', failure);
      if (!stillSignedIn()) return false;
      // A failed custom rewrite outside the outline is reported as a failed save, and its revision
      // is dismissed. Other failures stay on the revision as 'failed', which is the status that
      // `retryRevision` requires.
      if (action === 'custom' && !isOutline) {
        const { code, message } = failure as Partial<AiNotepadApiError>;
        dispatch(sectionSaveFailed({ meetingId, section, error: code || message || 'revise_failed' }));
        dispatch(sectionRevisionDismissed(slot));
      } else {
        const error = errorText(failure);
        if (!isOutline) dispatch(sectionReviseSent({ meetingId, section }));
        dispatch(sectionRevisionSettled({ ...slot, outcome: 'failed', ...(error && { error }) }));
      }
      // The rewrite may have been done although the request failed. The slot is no longer pending,
      // so a parked 'applied' event makes `sectionRevised` read the section again.
      dispatch(hearParked(slot));
      return false;
    }
  };

/** Asks the AI again for a rewrite that has failed, with the same instructions. */
export const retryRevision =
  (meetingId: Id, section: SectionName, blockId: string | null = null): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // `reviseSection` marks the slot as pending before it first waits, so a second retry right
    // after the first finds no failed revision and returns false.
    const revision = selectSectionRevision(getState(), meetingId, section, blockId);
    if (revision?.status !== 'failed') return false;
    return dispatch(reviseSection(meetingId, section, revision.action, revision.instructions, { blockId }));
  };
