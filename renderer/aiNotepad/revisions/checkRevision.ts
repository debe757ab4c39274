import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Id } from '../../server/endpoints/pathParts';
import { sectionRevisionSettled } from '../aiNotepadSlice';
import { isMeetingChannelLive } from '../meetingChannels';
import { selectSectionRevision, selectSectionRevisions } from '../notepadSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import { readRewrittenSection } from './readRewrittenSection';
import { type RevisionSlot, rememberAssumed, scheduleCheck } from './revisionWaits';

const FIRST_CHECK_MS = 60_000;
/**
 * Longer than `FIRST_CHECK_MS`, because it is used while the push connection works. A push event then usually reports
 * the result first.
 */
const FIRST_CHECK_LIVE_MS = 90_000;
const NEXT_CHECK_MS = 15_000;
const LONGEST_MS = 300_000;

/** True when the AI's new text isn't applied yet, but waits in the version history for the user to accept it. */
const isProposed =
  ({ meetingId, section }: RevisionSlot, revisionId: string): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    try {
      const response = await aiNotepadService.getSectionVersions(getState().auth.sessionId, meetingId, section);
      return (response?.versions ?? []).some(({ proposal }) => String(proposal?.revision_id ?? '') === revisionId);
    } catch (failure) {
      log.error('[aiNotepad/revise] history read failed', failure);
      return false;
    }
  };

const check =
  (slot: RevisionSlot, revisionId: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { meetingId, section, blockId } = slot;
    const waiting = () => {
      const revision = stillSignedIn() ? selectSectionRevision(getState(), meetingId, section, blockId) : null;
      return revision?.status === 'pending' && revision.revisionId === revisionId ? revision : null;
    };
    const settle = (outcome: 'applied' | 'conflict' | 'failed', error?: string) =>
      dispatch(sectionRevisionSettled({ ...slot, revisionId, outcome, ...(error && { error }) }));
    if (!waiting()) return;
    log.warn('[aiNotepad/revise] no section:revised arrived — asking how the rewrite stands');
    const { sessionId } = getState().auth;
    const response = await aiNotepadService.getSectionRevision(sessionId, meetingId, revisionId).catch((failure) => {
      log.error('[aiNotepad/revise] revision status read failed', failure);
      return null;
    });
    const revision = waiting();
    if (!revision) return;
    if (response?.kind === 'unsupported') {
      // The user may have returned to the note while the AI is still writing.
      if (Date.now() - revision.startedAt < FIRST_CHECK_MS) {
        dispatch(checkLater(slot, revisionId, NEXT_CHECK_MS));
        return;
      }
      await dispatch(readRewrittenSection(slot));
      const outcome = (await dispatch(isProposed(slot, revisionId))) ? 'conflict' : 'applied';
      if (!waiting()) return;
      const { action, instructions, startedAt } = revision;
      if (outcome === 'applied') rememberAssumed(slot, { revisionId, action, instructions, startedAt });
      settle(outcome);
      return;
    }
    const status = response?.revision.status;
    if (status === 'applied') await dispatch(readRewrittenSection(slot));
    if (status === 'applied' || status === 'conflict' || status === 'failed') settle(status);
    else if (Date.now() - revision.startedAt >= LONGEST_MS)
      settle('failed', translator.__('ai_notepad_rewrite_error_too_long'));
    else dispatch(checkLater(slot, revisionId, NEXT_CHECK_MS));
  };

/** Checks after a while whether the AI has finished a rewrite, in case the push event about it never arrives. */
export const checkLater =
  (slot: RevisionSlot, revisionId: string, delayMs?: number): AppThunk =>
  (dispatch) => {
    const first = isMeetingChannelLive(slot.meetingId) ? FIRST_CHECK_LIVE_MS : FIRST_CHECK_MS;
    scheduleCheck(slot, delayMs ?? first, () => void dispatch(check(slot, revisionId)));
  };

/** Checks the unfinished rewrites of a note that has been opened. Push events are only received for the open note. */
export const checkUnfinished =
  (meetingId: Id): AppThunk =>
  (dispatch, getState) => {
    for (const { section, blockId, revisionId, status } of Object.values(selectSectionRevisions(getState(), meetingId)))
      if (status === 'pending' && revisionId !== null)
        dispatch(checkLater({ meetingId, section, blockId }, revisionId, 0));
  };
