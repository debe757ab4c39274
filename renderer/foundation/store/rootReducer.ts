/*
 * Joins the reducers of the app's features into one state tree and clears that tree at a sign-out.
 * `rootReducer` passes every action to each slice through `combineReducers`, which returns the
 * same state object if no slice has changed. `resetOnLogout` wraps it: ordinary actions go
 * straight through, while a reset runs the same reducers on an almost empty state, so that they
 * fall back to their defaults. A slice added to the map is therefore also cleared at the sign-out,
 * without further code.
 */
import type { Action, Reducer } from '@reduxjs/toolkit';
import { aiNotepadReducer } from '../../aiNotepad/aiNotepadSlice';
import { askAiDockReducer } from '../../askAi/dock/askAiDockSlice';
import { askAiReducer } from '../../askAi/state/askAiSlice';
import { authReducer } from '../../auth/authSlice';
import { desktopBootstrapReducer } from '../../bootstrap/desktopBootstrapSlice';
import { calendarReducer } from '../../calendar/calendarSlice';
import { channelsReducer } from '../../channels/channelsSlice';
import { teamInfoReducer } from '../../channels/teamInfo/teamInfoSlice';
import { incomingWebhooksReducer } from '../../channels/webhooks/incomingWebhooksSlice';
import { chatNavigationReducer } from '../../chats/navigation/chatNavigationReducer';
import { roomGroupsReducer } from '../../chats/roomGroups/roomGroupsSlice';
import { chatsReducer } from '../../chats/store/chatsReducer';
import { chatViewsReducer } from '../../chats/views/chatViewsSlice';
import { deletedRoomsReducer } from '../../chats/views/deleted/deletedRoomsSlice';
import { savedReducer } from '../../chats/views/saved/savedSlice';
import { unreadsViewReducer } from '../../chats/views/unreads/unreadsViewSlice';
import { composerReducer } from '../../composer/composerSlice';
import { mentionsSuggestionsReducer } from '../../composer/mentions/mentionsSuggestionsReducer';
import { scheduledReducer } from '../../composer/scheduled/scheduledSlice';
import { failedMessagesReducer } from '../../composer/send/failedMessagesSlice';
import { pendingMessagesReducer } from '../../composer/send/pendingMessagesSlice';
import { sendBarReducer } from '../../composer/send/sendBarSlice';
import { chatMediaUploadReducer } from '../../composer/uploads/chatMediaUploadSlice';
import { fileUploadReducer } from '../../composer/uploads/fileUploadSlice';
import { messageActionsReducer } from '../../conversation/changes/messageActionsSlice';
import { pinsReducer } from '../../conversation/pins/pinsSlice';
import { lastMsgFullAckReducer } from '../../conversation/store/lastMsgFullAckSlice';
import { messagesReducer } from '../../conversation/store/messagesReducer';
import { discoveryReducer } from '../../discovery/discoverySlice';
import { driveReducer } from '../../drive/state/driveSlice';
import { homeReducer } from '../../home/homeSlice';
import { fileDownloadsReducer } from '../../media/fileDownloadsSlice';
import { mediaCacheReducer } from '../../media/mediaCacheSlice';
import { modalsReducer } from '../../modals/modals';
import { navigationReducer } from '../../navigation/navigationSlice';
import { approvalCardsReducer } from '../../people/approvals/approvalCardsSlice';
import { onShiftReducer } from '../../people/onShift/onShiftSlice';
import { peopleDataReducer } from '../../people/peopleDataSlice';
import { statusReducer } from '../../people/status/statusSlice';
import { teamDataReducer } from '../../people/teams/teamDataSlice';
import { tarnisRealtimeReducer } from '../../realtime/state/tarnisRealtimeSlice';
import { recorderReducer } from '../../recorder/recorderSlice';
import { clipsReducer } from '../../screencapture/requests/clipsSlice';
import { commonReducer } from '../../server/connectivity/commonSlice';
import { tasksReducer } from '../../tasks/tasksSlice';
import { threadsReducer } from '../../threads/threadsSlice';
import { appUpdateReducer } from '../../updates/appUpdateSlice';
import { navigationActionTypes } from '../navigationActionTypes';
import { combineReducers } from './combineReducers';

/**
 * Each key is the name under which selectors find the slice, as in `common.serverDown`, so
 * renaming one means changing its readers. Every reducer needs a default state, because it is
 * called with undefined at the start and again at a sign-out. A reducer sees only its own part,
 * never what another slice has just become. The inline reducer of `userIdAndName` returns its
 * state for every action, so that part keeps the value it started with.
 */
export const rootReducer = combineReducers({
  auth: authReducer,
  drive: driveReducer,
  home: homeReducer,
  calendar: calendarReducer,
  navigation: navigationReducer,
  chats: chatsReducer,
  messages: messagesReducer,
  modals: modalsReducer,
  teamInfo: teamInfoReducer,
  fileUpload: fileUploadReducer,
  chatMediaUpload: chatMediaUploadReducer,
  sendBar: sendBarReducer,
  peopleData: peopleDataReducer,
  userIdAndName: ((state = { userIdName: {} }) => state) as Reducer<{ userIdName: Record<string, string> }>,
  teamData: teamDataReducer,
  common: commonReducer,
  chatNavigation: chatNavigationReducer,
  lastMsgFullAck: lastMsgFullAckReducer,
  mentionsSuggestions: mentionsSuggestionsReducer,
  mediaCache: mediaCacheReducer,
  pendingMessages: pendingMessagesReducer,
  failedMessages: failedMessagesReducer,
  tarnisRealtime: tarnisRealtimeReducer,
  aiNotepad: aiNotepadReducer,
  askAi: askAiReducer,
  askAiDock: askAiDockReducer,
  discovery: discoveryReducer,
  clips: clipsReducer,
  recorder: recorderReducer,
  desktopBootstrap: desktopBootstrapReducer,
  tasks: tasksReducer,
  channels: channelsReducer,
  threads: threadsReducer,
  chatViews: chatViewsReducer,
  deletedRooms: deletedRoomsReducer,
  roomGroups: roomGroupsReducer,
  pins: pinsReducer,
  saved: savedReducer,
  unreadsView: unreadsViewReducer,
  messageActions: messageActionsReducer,
  status: statusReducer,
  incomingWebhooks: incomingWebhooksReducer,
  approvalCards: approvalCardsReducer,
  onShift: onShiftReducer,
  composer: composerReducer,
  scheduled: scheduledReducer,
  appUpdate: appUpdateReducer,
  fileDownloads: fileDownloadsReducer,
});

/**
 * Derived from the map above, so a new slice appears in the type without a second declaration.
 */
export type RootState = ReturnType<typeof rootReducer>;

/**
 * The reducer of the store. A sign-out resets every slice, so that no data of the user remains. Only the state of app
 * updates and the reason for the sign-out are kept.
 */
export function resetOnLogout(state: RootState | undefined, action: Action): RootState {
  // Before the store has a state there is nothing to keep, so even a reset then takes the ordinary
  // way. Without this check, reading `state.appUpdate` below would throw.
  if (action.type !== navigationActionTypes.RESET_STATES || !state) return rootReducer(state, action);
  // Only `appUpdate` is handed over; the other parts are undefined, which makes their reducers
  // start from their defaults. For example, loaded `tasks` go back to their initial state, while
  // `appUpdate` enters its reducer as it was. The reducers also receive the reset action itself,
  // so a slice that handles it can still change its result. The cast is needed because the object
  // lacks the other parts.
  const fresh = rootReducer({ appUpdate: state.appUpdate } as RootState, action);
  // The flag has to be copied after the reset, because `auth` has just been created anew. Nothing
  // else of the old `auth` survives. If the flag was not set, the fresh state is returned as it
  // is.
  return state.auth?.sessionExpired ? { ...fresh, auth: { ...fresh.auth, sessionExpired: true } } : fresh;
}
