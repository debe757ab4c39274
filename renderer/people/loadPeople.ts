import { log } from '../foundation/log/log';
import { presenceIdFromServer, toOnlineState } from '../foundation/presence';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { apiEndpoints } from '../server/apiEndpoints';
import { toMember } from '../server/chatAdapters/toMember';
import { isPayload, unwrap } from '../server/chatAdapters/valueRules';
import { transactions } from '../server/transactions';
import { addNamedPeople } from './addNamedPeople';

/** Reads one person's profile. */
export const getPeopleDataAsync =
  (userId: string | number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const id = Number.parseInt(String(userId), 10);
    if (!id) {
      log.error('[People Action] NaN id');
      return;
    }
    const stillSignedIn = whileSignedIn(getState);
    try {
      const path = apiEndpoints.getUser.replace('{0}', String(id));
      const user = unwrap(await transactions.getRequest(path, getState().auth.sessionId), 'user');
      if (!user || !stillSignedIn()) return;
      const picture = isPayload(user.profile_picture) ? user.profile_picture : {};
      const avatar = picture.thumbnail_url || picture.full_url || user.avatar_url;
      const person = toMember({ ...user, avatar_url: avatar, full_name: user.name || user.full_name });
      if (!person) return;
      const presenceId = presenceIdFromServer(user);
      const presence = presenceId === undefined ? {} : { presenceId, onlineState: toOnlineState(presenceId) };
      dispatch(addNamedPeople([{ id, name: person.name, photo: person.photo, ...presence }]));
    } catch (failure) {
      log.error('[People Action] getPeopleDataAsync', (failure as Error)?.stack);
    }
  };
