import { atSessionEnd } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import type { Message } from '../server/chatAdapters/records';
import { getPeopleDataAsync } from './loadPeople';

/** Names that were looked up: an author may go on under another name than their own, as a program does. */
const checked = new Set<string>();
atSessionEnd(() => checked.clear());

/** Nothing tells that somebody has another name now but what they write. */
export const checkName =
  ({ userId, userName }: Pick<Message, 'userId' | 'userName'>): AppThunk =>
  (dispatch, getState) => {
    const known = userId && getState().peopleData.peopleById.get(userId)?.name;
    const told = `${userId} ${userName}`;
    if (!known || !userName || known === userName || checked.has(told)) return;
    checked.add(told);
    void dispatch(getPeopleDataAsync(userId));
  };
