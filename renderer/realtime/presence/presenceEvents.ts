import { MINUTE_MS } from '../../../common/durations';
import { PRESENCE_IDLE_ID, PRESENCE_ONLINE_ID, toOnlineState } from '../../foundation/presence';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { savePendingPresence } from '../../people/pendingPresence';
import { numberOrNull } from '../../server/chatAdapters/valueRules';
import { pusherState } from '../pusher/pusherState';
import { selectPresentMembers } from '../state/tarnisRealtimeSelectors';
import { type PresenceMember, tarnisRealtimeSliceActions as slice } from '../state/tarnisRealtimeSlice';
import { updatePeopleData } from './updatePeopleData';

type Id = string | number;

const PRESENCE_OFFLINE_ID = 0;

/**
 * Time at which the page last joined a room's presence channel. Colleagues who were already idle then report their state
 * again, within a minute.
 */
let lastJoin = Number.NEGATIVE_INFINITY;

const memberId = ({ id, user_id: userId }: PresenceMember) => numberOrNull(id ?? userId);

/** Returns the IDs of all members except the user, whose own presence depends on their input and not on events. */
function otherIds({ auth }: RootState, members: readonly PresenceMember[]): number[] {
  const ids = members.map(memberId);
  return ids.filter((id): id is number => id !== null && id !== Number(auth.currentUserId));
}

/**
 * True when the page still receives the presence of the room's members. Otherwise, the stored member list may be
 * outdated.
 */
const isWatched = (roomId: string) => pusherState.channels.has(`presence-room-${roomId}`);

const isPresent = ({ tarnisRealtime }: RootState, id: number): boolean =>
  Object.entries(tarnisRealtime.presenceByRoom).some(
    ([roomId, members]) => isWatched(roomId) && members.some((member) => memberId(member) === id),
  );

/**
 * `isNews` is false for a change that may be from before the page joined the room's presence channel. The user isn't
 * notified of such a change.
 */
export const setPersonPresence =
  (userId: Id, presenceId: number, isNews = true): AppThunk =>
  (dispatch, getState) => {
    const person = getState().peopleData.peopleById.get(userId);
    const onlineState = toOnlineState(presenceId);
    if (!person) savePendingPresence(userId, presenceId);
    // A colleague joins and leaves every shared room separately, so most of these events change nothing.
    if (!person || person.onlineState === onlineState) return;
    const { name, photo, onlineState: before = null } = person;
    const isNotice = isNews && Boolean(name) && (before ?? '9_OFFLINE') !== onlineState;
    const notice = isNotice && { userName: name, userImage: photo, isShowPresenceNotification: true };
    dispatch(updatePeopleData({ id: userId, presence_id: presenceId, ...notice }));
  };

/**
 * Handles the list of members that arrives when the page joins a room's presence channel, also after a lost connection.
 */
export const presenceSnapshot =
  (roomId: Id, members: PresenceMember[]): AppThunk =>
  (dispatch, getState) => {
    lastJoin = performance.now();
    const before = otherIds(getState(), selectPresentMembers(getState(), roomId) ?? []);
    const now = new Set(otherIds(getState(), members));
    dispatch(slice.presenceSnapshot({ roomId: String(roomId), members }));
    for (const id of now) dispatch(setPersonPresence(id, PRESENCE_ONLINE_ID, false));
    // No event reports colleagues who went offline while the connection was lost, but the new list of members doesn't
    // contain them.
    for (const id of before) {
      if (!now.has(id) && !isPresent(getState(), id)) dispatch(setPersonPresence(id, PRESENCE_OFFLINE_ID, false));
    }
  };

export const presenceMemberAdded =
  (roomId: Id, member: PresenceMember): AppThunk =>
  (dispatch, getState) => {
    dispatch(slice.presenceMemberAdded({ roomId: String(roomId), member }));
    for (const id of otherIds(getState(), [member])) dispatch(setPersonPresence(id, PRESENCE_ONLINE_ID));
  };

export const presenceMemberRemoved =
  (roomId: Id, member: PresenceMember): AppThunk =>
  (dispatch, getState) => {
    dispatch(slice.presenceMemberRemoved({ roomId: String(roomId), member }));
    for (const id of otherIds(getState(), [member])) {
      if (!isPresent(getState(), id)) dispatch(setPersonPresence(id, PRESENCE_OFFLINE_ID));
    }
  };

export const presenceStateChanged =
  (userId: Id, state: string): AppThunk =>
  (dispatch) => {
    const id = numberOrNull(userId);
    if (id === null || id <= 0) return;
    if (state === 'idle') dispatch(setPersonPresence(id, PRESENCE_IDLE_ID, performance.now() - lastJoin > MINUTE_MS));
    else dispatch(setPersonPresence(id, PRESENCE_ONLINE_ID));
  };
