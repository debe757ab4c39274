/*
 * Connects the list of the user's action items to the store. It selects the items, their loading
 * state, the filter and the known notes, and turns the list's callbacks into dispatched actions.
 * The items are loaded on mount and again when the session ID changes, and the same `load` serves
 * as the retry.
 */
import { useCallback, useEffect, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { meetingSelected, myActionItemsFilterChanged } from '../aiNotepadSlice';
import { loadMeetingAsync } from '../list/loadMeetingAsync';
import {
  selectMyActionItems,
  selectMyActionItemsError,
  selectMyActionItemsFilter,
  selectMyActionItemsLoaded,
  selectMyActionItemsLoading,
} from '../selectors/contentSelectors';
import { toggleActionItemDoneAsync } from './actionItemThunks';
import { loadMyActionItemsAsync } from './loadActionItems';
import { MyActionItemsList } from './MyActionItemsList';

export function MyActionItemsContainer({ onAfterNavigateToMeeting }: { onAfterNavigateToMeeting?: () => void }) {
  const dispatch: AppDispatch = useDispatch();
  const items = useSelector(selectMyActionItems);
  const isLoading = useSelector(selectMyActionItemsLoading);
  const isLoaded = useSelector(selectMyActionItemsLoaded);
  const error = useSelector(selectMyActionItemsError);
  const filter = useSelector(selectMyActionItemsFilter);
  // A map by note ID. It supplies titles for items that lack one, and tells `open` whether the
  // note must still be fetched.
  const meetings = useSelector(({ aiNotepad }: RootState) => aiNotepad.meetings.byId);
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  // The item whose note was opened last. This is local state, so the mark is lost on unmount.
  const [activeItemId, setActiveItemId] = useState<Id | null>(null);

  const load = useCallback(() => {
    if (sessionId) void dispatch(loadMyActionItemsAsync(sessionId));
  }, [dispatch, sessionId]);
  // `load` keeps its identity while the session stays the same, so a normal render doesn't start
  // another request.
  useEffect(load, [load]);

  function open(meetingId: Id, itemId: Id): void {
    dispatch(meetingSelected({ meetingId, outsideList: true }));
    // The note is selected before its data arrives. A note that the store already has isn't
    // fetched again.
    if (sessionId && !meetings.has(meetingId)) void dispatch(loadMeetingAsync(sessionId, meetingId));
    setActiveItemId(itemId);
    onAfterNavigateToMeeting?.();
  }

  return (
    <MyActionItemsList
      items={items}
      titleOf={(meetingId) => meetings.get(meetingId)?.title || undefined}
      loading={isLoading}
      loaded={isLoaded}
      error={error}
      filter={filter}
      activeItemId={activeItemId}
      onRetry={load}
      onNavigateToMeeting={open}
      onToggleDone={(meetingId, itemId, done) => void dispatch(toggleActionItemDoneAsync(meetingId, itemId, done))}
      onFilterChange={(chosen) => dispatch(myActionItemsFilterChanged(chosen))}
    />
  );
}
