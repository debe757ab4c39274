/*
 * Connects the action items of the shown meeting with the store. `ActionItems` picks the meeting,
 * and `ItemsOf` selects its data, loads what is missing and turns the callbacks of
 * `ActionItemsView` into dispatched thunks. The view itself gets only values and functions.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import { regenerateArtifactAsync } from '../artifacts/regenerate';
import { UnloadedPart } from '../detail/UnloadedPart';
import type { NotepadMeeting } from '../records/meetingRecords';
import { selectMeetingActionItems, selectRealtimeArtifactStatuses } from '../selectors/contentSelectors';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import { selectCanEditMeeting } from '../selectors/permissionSelectors';
import { ActionItemsView } from './ActionItemsView';
import {
  createActionItem,
  deleteActionItem,
  editActionItem,
  findAssignees,
  toggleActionItemDoneAsync,
} from './actionItemThunks';
import { refreshActionItems } from './refreshActionItems';
import { dismissTaskOffer, sendOfferedTasks } from './taskOfferThunks';

function ItemsOf({ meeting: { id, status }, partReady }: { meeting: NotepadMeeting; partReady: boolean }) {
  const dispatch: AppDispatch = useDispatch();
  const items = useSelector((state: RootState) => selectMeetingActionItems(state, id));
  // Tells a meeting without action items from one whose items haven't been loaded, since `items`
  // is an array in both cases. For ID 7 it looks for the key '7'.
  const isLoaded = useSelector(({ aiNotepad }: RootState) => String(id) in aiNotepad.actionItemsByMeeting);
  const { action_items: artifactStatus } = useSelector((state: RootState) => selectRealtimeArtifactStatuses(state, id));
  const mayEdit = useSelector((state: RootState) => selectCanEditMeeting(state, id));
  const currentUserId = useSelector(({ auth }: RootState) => auth.currentUserId);
  const isOnline = useSelector(selectIsOnline);

  // A boolean, so that the effect below runs again when the first task appears or the last one
  // goes, not whenever the list changes.
  const hasTasks = items.some(({ task }) => task);
  useEffect(() => {
    if (!hasTasks) return undefined;
    // Reloads the items when the window gets the focus, because tasks may have been completed outside this app.
    const refresh = () => void dispatch(refreshActionItems(id));
    // Cleanup has to pass the same function object, or the listener would stay and refresh a
    // meeting that is no longer shown.
    addEventListener('focus', refresh);
    return () => removeEventListener('focus', refresh);
  }, [dispatch, hasTasks, id]);

  // Must stay below the hooks, which React needs to run in the same order on each render. Meetings
  // with another status go on to the view, which has its own placeholders.
  if (!isLoaded && status === 'completed')
    return (
      <UnloadedPart
        meetingId={id}
        loadingText={translator.__('ai_notepad_loading_action_items')}
        offlineText={translator.__('ai_notepad_action_items_offline')}
      />
    );
  // Editing is blocked while the meeting is processing and its items are ready early, even if the
  // user has permission. Adding, editing and deleting return their promises, because the forms
  // wait for true or false. Toggling and regenerating have nobody waiting for a result.
  return (
    <ActionItemsView
      meetingId={id}
      actionItems={items}
      meetingStatus={status}
      artifactStatus={artifactStatus}
      onRegenerateArtifact={() => void dispatch(regenerateArtifactAsync(id, 'action_items'))}
      onToggleItem={(itemId, done) => void dispatch(toggleActionItemDoneAsync(id, itemId, done))}
      isOnline={isOnline}
      canEdit={mayEdit && !(status === 'processing' && partReady)}
      onAddItem={(changes) => dispatch(createActionItem(id, changes))}
      onEditItem={(itemId, changes) => dispatch(editActionItem(id, itemId, changes))}
      onDeleteItem={(itemId) => dispatch(deleteActionItem(id, itemId))}
      onSendOffered={(itemIds, offeredIds) => dispatch(sendOfferedTasks(id, itemIds, offeredIds))}
      onDismissOffer={(offeredIds) => dispatch(dismissTaskOffer(id, offeredIds))}
      onSearchPeople={(query) => dispatch(findAssignees(query))}
      currentUserId={currentUserId}
      partReady={partReady}
    />
  );
}

export function ActionItems({ partReady = false }: { partReady?: boolean }) {
  const meeting = useSelector(selectShownMeeting);
  // The key remounts everything when another meeting is shown. `ActionItemsView` reads the
  // unfinished new items only when it mounts, so without the key it would keep those of the
  // previous meeting.
  return meeting && <ItemsOf key={String(meeting.id)} meeting={meeting} partReady={partReady} />;
}
