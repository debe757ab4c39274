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

/** A deleted line leaves no mark in the outline itself, only among its versions. */
const isAsTheAiWroteIt =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    await dispatch(flushOutlineSave(meetingId));
    try {
      const answer = await aiNotepadService.getSectionVersions(getState().auth.sessionId, meetingId, 'outline');
      return answer?.versions.every(({ change_type: change }) => change !== 'manual') ?? false;
    } catch (failure) {
      log.error('[SendToChatModal/versions]', failure);
      return false;
    }
  };

const INSIGHTS: readonly ChatSection[] = ['insights'];
const NONE: readonly ChatSection[] = [];

/**
 * Key insights are posted in the AI's own words: where people have changed the outline, or may have, nobody wants those sent
 * unseen.
 */
export function useOutdatedSections(meetingId: Id): readonly ChatSection[] {
  const dispatch: AppDispatch = useDispatch();
  const outline = useSelector((state: RootState) => selectMeetingArtifacts(state, meetingId)?.outline);
  /** Known to be as the AI wrote it. What comes after it has yet to be asked about. */
  const [untouched, setUntouched] = useState<typeof outline>(null);
  const hasOutline = Boolean(outline?.blocks.length);
  useEffect(() => {
    if (!hasOutline) return;
    let isCurrent = true;
    void dispatch(isAsTheAiWroteIt(meetingId)).then((answer) => isCurrent && setUntouched(answer ? outline : null));
    return () => {
      isCurrent = false;
    };
  }, [dispatch, meetingId, hasOutline, outline]);
  return hasOutline && !sameJson(untouched?.blocks, outline?.blocks) ? INSIGHTS : NONE;
}
