/*
 * Loads the user's groups, and changes them in the store before the server has answered.
 * Collapsing, moving and assigning take the same path: they return early if nothing would change,
 * update the store, and send the request inside `runGroupChange`. After a failure, they undo the
 * change if it is still the one shown, then load the groups again. `loadRoomGroups` in turn uses
 * `watchGroupChanges` to drop lists that such a change may have outdated.
 */
import { log } from '../../foundation/log/log';
import { startSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { retryDelaySeconds } from '../../foundation/utils/timing';
import { describeFailure, failureWords } from '../../server/chatAdapters/failures';
import { eachOf, isPayload, payloadOrEmpty } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { isRefused } from '../../server/lostResponses/outcomeOfChange';
import { requireResponse } from '../../server/requireResponse';
import { updateChat } from '../lifecycle/chatUpdates';
import { setChatOverlay, setChatOverlayWhile } from '../store/chatOverlay';
import { runGroupChange, watchGroupChanges } from './groupChanges';
import { type RoomGroup, roomGroupsActions, selectRoomGroups } from './roomGroupsSlice';

export const logFailure = (operation: string, failure: unknown): void =>
  log.error(`[roomGroups] ${operation}`, describeFailure(failure));

/**
 * Converts a group from the server, or returns null if its ID isn't a positive number. For
 * example, the ID "4" becomes 4, and an ID of 0 gives null. A missing name becomes an empty
 * string, and `collapsed: 1` becomes true.
 */
export function toRoomGroup(value: unknown): RoomGroup | null {
  if (!isPayload(value)) return null;
  const id = Number(value.id);
  if (!(Number.isFinite(id) && id > 0)) return null;
  return { id, name: typeof value.name === 'string' ? value.name : '', collapsed: Boolean(value.collapsed) };
}

const findGroup = (groups: readonly RoomGroup[], groupId: number) => groups.find(({ id }) => id === groupId);

/** Puts every chat into the group that it has on the server. */
const placeChats =
  (groups: readonly unknown[]): AppThunk =>
  (dispatch, getState) => {
    // Maps the ID of a room to the ID of its group. If two groups list the same room, the later
    // one wins.
    const groupOfRoom = new Map<number, number>();
    for (const value of groups) {
      const group = toRoomGroup(value);
      const rooms = payloadOrEmpty(value).room_ids;
      if (group && Array.isArray(rooms)) for (const room of rooms) groupOfRoom.set(Number(room), group.id);
    }
    for (const { id, teamId, roomGroupId = null } of getState().chats.byId.rows()) {
      // A room that no group lists gets null, so a chat also leaves a group that is no longer in
      // the list. `roomGroupId` defaults to null above, so a chat without a group isn't updated
      // needlessly.
      const expected = (teamId && groupOfRoom.get(teamId)) || null;
      if (teamId && expected !== roomGroupId) dispatch(updateChat({ id, roomGroupId: expected }));
    }
  };

/**
 * The number of the latest call of `loadRoomGroups`. A call with a lower number drops its reply
 * and doesn't retry.
 */
let newestLoad = 0;

/**
 * Loads the user's groups. Tries again later if the request fails, or if the user changes a group meanwhile. Otherwise,
 * the chat list would show no groups after a failure at the start.
 */
export const loadRoomGroups =
  (failures = 0): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    newestLoad += 1;
    const number = newestLoad;
    const isUnchanged = watchGroupChanges();
    const stillSignedIn = whileSignedIn(getState);
    const isWanted = () => number === newestLoad && stillSignedIn();
    const loadLater = () => {
      // A list that was dropped because of a change counts as a failure too, so it also raises the
      // number from which the delay is worked out.
      const again = failures + 1;
      startSessionTimer('room groups', retryDelaySeconds(again) * 1000, () => dispatch(loadRoomGroups(again)));
    };
    try {
      const response = requireResponse(await chatService.listRoomGroups(getState().auth.sessionId));
      // Checked before `isUnchanged`, so that a superseded load, or one from before a sign-out,
      // doesn't start a timer.
      if (!isWanted()) return;
      if (!isUnchanged()) {
        loadLater();
        return;
      }
      const groups: unknown[] = Array.isArray(response.room_groups) ? response.room_groups : [];
      dispatch(roomGroupsActions.roomGroupsLoaded(eachOf(groups, toRoomGroup)));
      // Gets the unconverted groups, because `toRoomGroup` drops the `room_ids`.
      dispatch(placeChats(groups));
    } catch (failure) {
      logFailure('load', failure);
      if (isWanted() && !isRefused(failure)) loadLater();
    }
  };

/**
 * Called when a request to change the groups has failed. Loads the groups again if the change may have been saved
 * nevertheless, for example after a lost response.
 */
export const reloadGroupsAfterFailure =
  (failure: unknown): AppThunk =>
  (dispatch) => {
    if (!isRefused(failure)) void dispatch(loadRoomGroups());
  };

export const setRoomGroupCollapsed =
  (groupId: number, collapsed: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const group = findGroup(selectRoomGroups(getState()), groupId);
    if (!group || group.collapsed === collapsed) return;
    const stillSignedIn = whileSignedIn(getState);
    const show = (isCollapsed: boolean) =>
      dispatch(roomGroupsActions.roomGroupChanged({ id: groupId, collapsed: isCollapsed }));
    show(collapsed);
    try {
      await runGroupChange(() => chatService.updateRoomGroup(getState().auth.sessionId, groupId, { collapsed }));
    } catch (failure) {
      logFailure('collapse', failure);
      // False if the user has toggled the group again meanwhile, or if it is gone. Undoing would
      // then overwrite a later choice.
      const isStillShown = findGroup(selectRoomGroups(getState()), groupId)?.collapsed === collapsed;
      if (!stillSignedIn()) return;
      if (isStillShown) show(!collapsed);
      // Needed even after a refusal, because the undo can restore a value that the server never
      // had. If an open group is collapsed and opened again, and both requests are refused, the
      // second undo leaves it collapsed.
      void dispatch(loadRoomGroups());
    }
  };

export const moveRoomGroup =
  (groupId: number, direction: 'up' | 'down'): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const placeOf = () => selectRoomGroups(getState()).findIndex(({ id }) => id === groupId);
    const from = placeOf();
    const to = from + (direction === 'up' ? -1 : 1);
    // `from` is -1 for an unknown group. Without the first check, moving it down would give `to` 0
    // and send a request.
    if (from < 0 || to < 0 || to >= selectRoomGroups(getState()).length) return;
    const stillSignedIn = whileSignedIn(getState);
    const move = (position: number) => dispatch(roomGroupsActions.roomGroupMoved({ id: groupId, position }));
    move(to);
    try {
      // The position counts from 0. Moving the third of three groups up sends 1.
      await runGroupChange(() => chatService.updateRoomGroup(getState().auth.sessionId, groupId, { position: to }));
    } catch (failure) {
      logFailure('move', failure);
      if (!stillSignedIn()) return;
      // Moves the group back only if it is still where this call has put it.
      if (placeOf() === to) move(from);
      void dispatch(loadRoomGroups());
      showToast(failureWords(failure), 'error');
    }
  };

/**
 * Moves a chat into a group in the store, but doesn't tell the server. `setChatOverlay` prevents an older room list
 * from undoing the move.
 */
export const placeInGroup =
  (chatId: string, roomGroupId: number | null): AppThunk =>
  (dispatch) => {
    setChatOverlay(chatId, { roomGroupId });
    dispatch(updateChat({ id: chatId, roomGroupId }));
  };

/** Moves a conversation into a group, or out of its group. */
export const assignRoomGroupAsync =
  (chatId: string, groupId: number | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const chat = getState().chats.byId.get(chatId);
    const before = chat?.roomGroupId ?? null;
    // Chats without a `teamId` can't be assigned, because the request names the room by this ID.
    if (!chat?.teamId || before === groupId) return;
    const { teamId } = chat;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(placeInGroup(chatId, groupId));
    try {
      const tellServer = () => chatService.setRoomGroup(getState().auth.sessionId, teamId, groupId);
      await runGroupChange(() => setChatOverlayWhile(chatId, { roomGroupId: groupId }, tellServer));
    } catch (failure) {
      logFailure('assign', failure);
      if (!stillSignedIn()) return;
      // A missing chat or group counts as null here, as in `before`, so that a failed removal from
      // a group is recognized and undone too.
      const isStillShown = (getState().chats.byId.get(chatId)?.roomGroupId ?? null) === groupId;
      if (isStillShown) dispatch(placeInGroup(chatId, before));
      void dispatch(loadRoomGroups());
      showToast(failureWords(failure), 'error');
    }
  };
