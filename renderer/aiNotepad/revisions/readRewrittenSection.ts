/*
 * Brings a section that the AI has rewritten from the server into the store. The outline is
 * fetched and adopted for one block, while other sections go through a reload of the artifacts.
 * Failures are logged and not thrown, so callers go on to settle the rewrite either way.
 */
import { log } from '../../foundation/log/log';
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { loadActionItemsAsync } from '../actionItems/loadActionItems';
import { outlineSectionAdopted } from '../aiNotepadSlice';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { parseOutline } from '../records/parseOutline';
import { outlineSaveInFlight } from '../saving/saveOutline';
import { aiNotepadService } from '../service/aiNotepadService';
import type { RevisionSlot } from './revisionWaits';

export const readRewrittenSection =
  ({ meetingId, section, blockId }: RevisionSlot): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    try {
      if (section !== 'outline') {
        await dispatch(reloadArtifacts(sessionId, meetingId));
        if (section === 'action_items') await dispatch(loadActionItemsAsync(sessionId, meetingId));
        return;
      }
      // Lets a running save of the outline end before the read starts. Whether that save failed
      // doesn't matter here.
      await outlineSaveInFlight(meetingId)?.catch(() => {});
      // Taken before the request, so the number reflects when the outline was asked for, not when
      // it arrived.
      const asked = nextRequestNumber();
      const artifacts = await aiNotepadService.getArtifacts(sessionId, meetingId);
      const outline = parseOutline(artifacts?.outline);
      if (outline && blockId && stillSignedIn())
        dispatch(outlineSectionAdopted({ meetingId, outline, blockId, asked }));
    } catch (failure) {
      log.error('[aiNotepad/revise] reading the rewritten section failed', failure);
    }
  };
