/*
 * Matches a push event about a rewrite with the revision that the store holds for the same slot,
 * then reopens, parks, ignores or settles it. An event that can't be parsed or names an unknown
 * section is dropped.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { sectionRevisionReopened, sectionRevisionSettled } from '../aiNotepadSlice';
import { selectSectionRevision } from '../notepadSelectors';
import { SectionRevisedEvent } from '../records/channelEvents';
import { type SectionName, sectionNames } from '../records/sectionRecords';
import { readRewrittenSection } from './readRewrittenSection';
import { assumedRevision, forgetAssumed, parkEvent, type RevisionSlot, stopCheck } from './revisionWaits';

const isFailure = (status: string): status is 'failed' | 'conflict' => status === 'failed' || status === 'conflict';

/** Handles the push event with the result of a rewrite by the AI. */
export const sectionRevised =
  (meetingId: Id, payload: unknown): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const parsed = SectionRevisedEvent.safeParse(payload);
    if (!parsed.success) {
      log.warn('[aiNotepad/revise] section:revised parse error', parsed.error.message);
      return;
    }
    const event = parsed.data;
    const section = event.section as SectionName;
    if (!sectionNames.includes(section)) return;
    const blockId = section === 'outline' && event.block_id ? String(event.block_id) : null;
    const slot: RevisionSlot = { meetingId, section, blockId };
    const revisionId = String(event.revision_id);
    const { status } = event;
    const revision = selectSectionRevision(getState(), meetingId, section, blockId);
    const isPending = revision?.status === 'pending';
    const assumed = assumedRevision(slot);
    // The app had assumed that this rewrite was applied, and now hears otherwise. A newer pending
    // rewrite of the slot takes precedence over reopening the old one.
    if (assumed?.revisionId === revisionId && !isPending && isFailure(status)) {
      forgetAssumed(slot);
      dispatch(sectionRevisionReopened({ ...slot, ...assumed, outcome: status }));
      return;
    }
    // Until the response brings the ID, nobody can tell whether the event belongs to this request.
    // `reviseSection` replays it afterwards.
    if (isPending && revision.revisionId === null) {
      parkEvent(slot, event);
      return;
    }
    if (!isPending || revision.revisionId !== revisionId) {
      log.debug('[aiNotepad/revise] section:revised for another request');
      // The text on the server has changed even if this window isn't waiting for that rewrite, so
      // it is read again.
      if (status === 'applied') await dispatch(readRewrittenSection(slot));
      return;
    }
    // Returning before `stopCheck` keeps the scheduled check, which can still find out the result.
    if (status !== 'applied' && !isFailure(status)) {
      log.warn('[aiNotepad/revise] section:revised with an unknown status', status);
      return;
    }
    stopCheck(slot);
    // Read before settling, so that the rewrite stays pending until the attempt to fetch its text
    // is over.
    if (status === 'applied') await dispatch(readRewrittenSection(slot));
    dispatch(sectionRevisionSettled({ ...slot, revisionId, outcome: status }));
  };
