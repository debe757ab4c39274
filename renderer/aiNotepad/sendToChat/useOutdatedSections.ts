import { useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { log } from '../../foundation/log/log';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import type { ChatSection } from '../records/sharingRecords';
import { flushOutlineSave } from '../saving/saveOutline';
import { selectMeetingArtifacts } from '../selectors/contentSelectors';
import { aiNotepadService } from '../service/aiNotepadService';
import { sameJson } from '../state/outlineEdit';

/**
 * Returns true when only the AI has changed the outline. The outline itself doesn't show whether a user has deleted a
 * line, so this checks its list of versions.
 */
const isAsTheAiWroteIt =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    await dispatch(flushOutlineSave(meetingId));
    try {
      const response = await aiNotepadService.getSectionVersions(getState().auth.sessionId, meetingId, 'outline');
      return response?.versions.every(({ change_type: change }) => change !== 'manual') ?? false;
    } catch (failure) {
      log.error('[SendToChatModal/versions]', failure);
      return false;
    }
  };

const INSIGHTS: readonly ChatSection[] = ['insights'];
const NONE: readonly ChatSection[] = [];

/**
 * Returns the sections that aren't selected for posting by default. If users may have changed the outline, these are
 * the insights, because the server would post them without the changes.
 */
export function useOutdatedSections(meetingId: Id): readonly ChatSection[] {
  const dispatch: AppDispatch = useDispatch();
  const outline = useSelector((state: RootState) => selectMeetingArtifacts(state, meetingId)?.outline);
  /**
   * The last outline that is known to contain only text by the AI. A newer outline counts as changed by users until it
   * has been checked.
   */
  const [untouched, setUntouched] = useState<typeof outline>(null);
  const hasOutline = Boolean(outline?.blocks.length);
  useEffect(() => {
    if (!hasOutline) return;
    let isCurrent = true;
    void dispatch(isAsTheAiWroteIt(meetingId)).then(
      (isUntouched) => isCurrent && setUntouched(isUntouched ? outline : null),
    );
    return () => {
      isCurrent = false;
    };
  }, [dispatch, meetingId, hasOutline, outline]);
  return hasOutline && !sameJson(untouched?.blocks, outline?.blocks) ? INSIGHTS : NONE;
}
