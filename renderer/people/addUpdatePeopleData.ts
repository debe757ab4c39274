import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import type { Person } from '../server/chatAdapters/records';
import { keepRealPhoto } from './keepKnownFields';
import { type PersonFields, peopleActionTypes as types } from './peopleDataSlice';

const compared = [
  'photo',
  'onlineState',
  'statusMsg',
  'hasDefaultImage',
  'userFirstName',
  'lookaheadValue',
  'lastActiveAt',
  'subType',
  'type',
] as const;

const statusFields = [
  'clearAfter',
  'isDoNotDisturb',
  'emoji',
  'statusExpireTime',
  'statusMessage',
  'statusSetTime',
] as const;

function hasChanged(old: Person, incoming: PersonFields): boolean {
  if (old.name !== incoming.name) return true;
  if (compared.some((field) => field in incoming && old[field] !== incoming[field])) return true;
  if ('iconProps' in incoming && (old.iconProps?.class ?? null) !== (incoming.iconProps?.class ?? null)) return true;
  const { customStatusData: before } = old;
  const { customStatusData: after } = incoming;
  return Boolean(before && after) && statusFields.some((field) => before?.[field] && before[field] !== after?.[field]);
}

/** The one way in which others say what they know of a person. Nothing new changes nothing, so nothing is drawn anew. */
export const addUpdatePeopleData =
  (person: PersonFields, addIfMissing = true): AppThunk =>
  (dispatch, getState) => {
    try {
      const old = getState().peopleData.peopleById.get(person.id);
      if (!old) {
        if (addIfMissing) dispatch({ type: types.PEOPLE_ADD_PEOPLE, user: person });
        return;
      }
      const data = { ...person, ...keepRealPhoto(old, person) };
      if (hasChanged(old, data)) dispatch({ type: types.PEOPLE_UPDATE_PEOPLE, data });
    } catch (error) {
      log.error('[People Action] updatePeopleData', (error as Error).stack);
    }
  };

export const addUsers = (users: Record<string, Person>) => ({ type: types.PEOPLE_ADD_BULK_PEOPLE, users });
