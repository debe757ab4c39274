import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { sectionSaveFailed, sectionSaveStarted } from '../aiNotepadSlice';
import type { SectionName } from '../records/sectionRecords';
import { applySectionSaveResult } from '../revisions/applySectionSaveResult';
import { aiNotepadService } from '../service/aiNotepadService';

/** How saves name what the AI has written. The outline is a section of its own. */
export const sectionNameByArtifact = {
  summary: 'summary',
  key_insights: 'insights',
  action_items: 'action_items',
} as const satisfies Record<string, SectionName>;

/** Saves an edited section. One that fails stays in its editor, which this device keeps until it is saved or given up. */
export const saveSection =
  (meetingId: Id, section: SectionName, content: unknown): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(sectionSaveStarted({ meetingId, section }));
    try {
      const answer = await aiNotepadService.updateMeetingSection(
        getState().auth.sessionId,
        meetingId,
        section,
        content,
      );
      if (stillSignedIn()) applySectionSaveResult(dispatch, meetingId, section, answer);
    } catch (failure) {
      log.error('[aiNotepad/saveSection]', failure);
      const error = (failure as Error)?.message || 'save_failed';
      if (stillSignedIn()) dispatch(sectionSaveFailed({ meetingId, section, error }));
    }
  };
