/*
 * Mutes and unmutes conversations and lists the durations that a user can choose from. Both
 * directions run through `changeMute`, which asks the server first and touches the store only
 * after it has agreed, so a refused change needs no undoing. Each wait for the server is followed
 * by a check that the same session still runs. Unmuting also reloads the history of the room
 * afterwards.
 */
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../../common/durations';
import { updateChat } from '../../../chats/lifecycle/chatUpdates';
import { setChatOverlay } from '../../../chats/store/chatOverlay';
import { findChatByRoomId } from '../../../chats/store/findChatByRoomId';
import { getUserTimeZone } from '../../../foundation/dates/timeZones';
import { instantOfClock, zonedClock } from '../../../foundation/dates/zonedClock';
import { log } from '../../../foundation/log/log';
import { inOrder } from '../../../foundation/session/inOrder';
import { whileSignedIn } from '../../../foundation/session/sessionLife';
import type { AppThunk } from '../../../foundation/store/store';
import { showToast } from '../../../foundation/utils/showToast';
import { addUpdateTeamData } from '../../../people/teams/addUpdateTeamData';
import { reloadRoomAfterFailure } from '../../../realtime/rooms/refreshRoom';
import { failureWords } from '../../../server/chatAdapters/failures';
import type { Chat } from '../../../server/chatAdapters/records';
import { chatService } from '../../../server/chatService/chatService';
import { reloadHistoryAfterChange } from '../../history/reloadHistory';

const WEEK = 7 * DAY_MS;

/** Returns the same time of day in a week, even if the clocks change before then. */
function sameTimeNextWeek(now: number): number {
  // The week is added to the reading of the local clock, not to the instant. Muted at 10:00
  // shortly before the clocks go forward by an hour, a chat is unmuted at 10:00 a week later,
  // which is 167 hours and not 168.
  const zone = getUserTimeZone();
  return instantOfClock(zonedClock(now, zone) + WEEK, zone);
}

export interface MuteDuration {
  value: string;
  labelKey: string;
  /** Returns the time at which the mute ends. Null when it lasts until the user ends it. */
  endFrom: (now: number) => number | null;
}

/**
 * Durations in hours are counted as elapsed time, so '24 hours' can end at another time of day
 * when the clocks change. Only '1 week' keeps the time of day.
 */
export const MUTE_DURATIONS: readonly MuteDuration[] = [
  { value: '30 minutes', labelKey: 'chat_mute_30_minutes', endFrom: (now) => now + 30 * MINUTE_MS },
  { value: '1 hour', labelKey: 'chat_mute_1_hour', endFrom: (now) => now + HOUR_MS },
  { value: '8 hours', labelKey: 'chat_mute_8_hours', endFrom: (now) => now + 8 * HOUR_MS },
  { value: '24 hours', labelKey: 'chat_mute_24_hours', endFrom: (now) => now + DAY_MS },
  { value: '1 week', labelKey: 'chat_mute_1_week', endFrom: sameTimeNextWeek },
  { value: 'Until Unmuted', labelKey: 'chat_mute_until_unmuted', endFrom: () => null },
];

type Mute = Pick<Chat, 'isMuted' | 'muteEndTime'>;

/**
 * Mutes or unmutes a chat on the server, and then in the store. Resolves to true when the server has accepted the
 * change.
 */
const changeMute =
  (roomId: number, mute: Mute, tellServer: (token: string | null) => Promise<unknown>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    // Taken before the first wait, so that it stands for the session in which the user made the
    // change.
    const stillSignedIn = whileSignedIn(getState);
    try {
      // Muting and unmuting a room use the same key. The token is read inside the callback, at the
      // time of the request.
      await inOrder(`mute ${roomId}`, () => tellServer(getState().auth.sessionId));
    } catch (failure) {
      log.warn('[muteConversation]', failure);
      const words = failureWords(failure);
      if (!stillSignedIn()) return false;
      showToast(words, 'error');
      dispatch(reloadRoomAfterFailure(failure, roomId));
      return false;
    }
    // The answer is still true, since the server did accept the change, but the store may now
    // belong to another session and is left alone.
    if (!stillSignedIn()) return true;
    const chat = findChatByRoomId(getState(), roomId);
    if (chat) {
      setChatOverlay(chat.id, mute);
      dispatch(updateChat({ id: chat.id, ...mute }));
    }
    // Team data is also updated when no chat is found for the room. Only a chat known to be direct
    // is skipped.
    if (!chat || chat.isGroupChat) dispatch(addUpdateTeamData({ id: roomId, isMuted: mute.isMuted }));
    return true;
  };

const muteConversationAjax = (roomId: number, mutedUntil: number | null | undefined, sessionToken: string | null) =>
  chatService.muteRoom(sessionToken, roomId, mutedUntil);

const unmuteConversationAjax = (roomId: number, sessionToken: string | null) =>
  chatService.unmuteRoom(sessionToken, roomId);

/** Without `mutedUntil`, the conversation stays muted until the user unmutes it. */
export const muteConversationAsync = (roomId: number, mutedUntil?: number | null) =>
  changeMute(roomId, { isMuted: true, muteEndTime: mutedUntil || null }, (token) =>
    muteConversationAjax(roomId, mutedUntil, token),
  );

export const unmuteConversationAsync =
  (roomId: number): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const unmute = (token: string | null) => unmuteConversationAjax(roomId, token);
    const isDone = await dispatch(changeMute(roomId, { isMuted: false, muteEndTime: null }, unmute));
    // A true result doesn't prove that the session still runs, because `changeMute` also returns
    // true after a sign-out. Hence the second check.
    if (isDone && stillSignedIn()) dispatch(reloadHistoryAfterChange(roomId));
    return isDone;
  };
