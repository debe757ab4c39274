import { atSessionEnd } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import type { Message } from '../server/chatAdapters/records';
import { getPeopleDataAsync } from './loadPeople';

/**
 * Pairs of user ID and name for which the profile was already reloaded. Some bots always send a name that differs from
 * their profile, and would otherwise cause a request with each message.
 */
const checked = new Set<string>();
atSessionEnd(() => checked.clear());

/** Reloads a person's profile when a message arrives with a different name. No other event reports a changed name. */
export const checkName =
  ({ userId, userName }: Pick<Message, 'userId' | 'userName'>): AppThunk =>
  (dispatch, getState) => {
    const known = userId && getState().peopleData.peopleById.get(userId)?.name;
    const told = `${userId} ${userName}`;
    if (!known || !userName || known === userName || checked.has(told)) return;
    checked.add(told);
    void dispatch(getPeopleDataAsync(userId));
  };
