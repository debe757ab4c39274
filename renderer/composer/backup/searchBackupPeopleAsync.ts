/*
 * Finds people by text, leaving out the current user and the known members of the room. The member
 * IDs come from a promise kept in `backupCaches.members`, so searches made in quick succession
 * share one request per room. An entry lasts at most 60 seconds, and a failed load gives an empty
 * set instead of blocking the search.
 */
import { selectCurrentUserId } from '../../auth/authSelectors';
import { type PeopleSearch, searchPeopleAsync } from '../../channels/searchPeopleAsync';
import { log } from '../../foundation/log/log';
import { startSessionTimer, stopSessionTimer } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { describeFailure } from '../../server/chatAdapters/failures';
import { listMembers } from '../../server/chatService/people';
import { backupCaches } from './backupCaches';

const FRESH_MS = 60_000;
const PER_PAGE = 100;

/**
 * Returns the IDs of the first 100 members of a room. Empty when they can't be loaded, so that the search still works.
 */
const membersOf =
  (roomId: number): AppThunk<Promise<ReadonlySet<number>>> =>
  (_dispatch, getState) => {
    const { members } = backupCaches;
    const known = members.get(roomId);
    if (known) return known;
    const timer = `backup members ${roomId}`;
    const read = async (): Promise<ReadonlySet<number>> => {
      try {
        const roomMembers = (await listMembers(getState().auth.sessionId, roomId, { perPage: PER_PAGE })) ?? [];
        const ids = roomMembers.map(({ user_id: userId, user }) => Number(userId ?? user?.id));
        // An entry without any ID became NaN above and is dropped here.
        return new Set(ids.filter(Number.isFinite));
      } catch (failure) {
        log.warn('[composer/backup-members]', describeFailure(failure));
        // Lets the next search load the members again. The comparison spares a newer promise that
        // may have taken this one's place in the meantime.
        if (members.get(roomId) === reading) members.delete(roomId);
        return new Set();
      }
    };
    const reading = read();
    members.set(roomId, reading);
    // A failed load leaves its timer running, which would otherwise delete the entry of a retry
    // too early.
    stopSessionTimer(timer);
    startSessionTimer(timer, FRESH_MS, () => members.delete(roomId));
    return reading;
  };

/** Searches for a possible backup person. Leaves out the user and the first 100 members of the conversation. */
export const searchBackupPeopleAsync =
  ({ roomId, query }: { roomId: number; query: string }): AppThunk<Promise<PeopleSearch>> =>
  async (dispatch, getState) => {
    if (!query.trim()) return { people: [], error: null };
    const members = await dispatch(membersOf(roomId));
    const ownId = Number(selectCurrentUserId(getState()));
    // Removes 0 and NaN, which `Number` returns for an undefined user ID.
    const excludeIds = [...new Set([ownId, ...members])].filter((id) => id > 0);
    const { people, error } = await dispatch(searchPeopleAsync(query, { chatUsers: true, excludeIds }));
    return { people: people.filter(({ id }) => !members.has(id)), error };
  };
