/*
 * Writes people to the store, one at a time or in bulk, and avoids updates that would change
 * nothing visible. `addUpdatePeopleData` compares the incoming fields with the stored record,
 * dispatches an add or an update if needed, then refreshes the open lists. `addUsers` stores a
 * whole set in one action, without comparing and without refreshing those lists.
 */
import { log } from '../foundation/log/log';
import type { AppThunk } from '../foundation/store/store';
import type { Person } from '../server/chatAdapters/records';
import { keepRealPhoto } from './keepKnownFields';
import {
  updateAddMembersModalPeopleData,
  updateStartChatModalPeopleData,
  updateTeamInfoPeopleData,
} from './openPeopleLists';
import { withPendingPresence } from './pendingPresence';
import { type PersonFields, peopleActionTypes as types } from './peopleDataSlice';

/**
 * Compared only if the incoming data contains the field, so a partial update doesn't count absent
 * fields as changes.
 */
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
  // A missing class and a null class count as equal.
  if ('iconProps' in incoming && (old.iconProps?.class ?? null) !== (incoming.iconProps?.class ?? null)) return true;
  const { customStatusData: before } = old;
  const { customStatusData: after } = incoming;
  return Boolean(before && after) && statusFields.some((field) => before?.[field] && before[field] !== after?.[field]);
}

/** Updates a person in all open lists that keep their own copies of people. */
const updateOpenLists =
  (id: Person['id']): AppThunk =>
  (dispatch, getState) => {
    // Reads the record after the dispatch, so the lists get the complete stored person and not the
    // partial input. If the person wasn't added, there is nothing to copy.
    const person = getState().peopleData.peopleById.get(id);
    if (!person) return;
    dispatch(updateTeamInfoPeopleData(person));
    dispatch(updateStartChatModalPeopleData(person));
    dispatch(updateAddMembersModalPeopleData(person));
  };

/**
 * Adds a person or updates their record. The record stays the same if no displayed field has changed, so that nothing
 * is rendered again.
 */
export const addUpdatePeopleData =
  (person: PersonFields, addIfMissing = true): AppThunk =>
  (dispatch, getState) => {
    try {
      const old = getState().peopleData.peopleById.get(person.id);
      // The result of `keepRealPhoto` is spread last, so it wins over the incoming fields. The
      // comparison below uses this merged data.
      const data = old ? { ...person, ...keepRealPhoto(old, person) } : person;
      if (!old && addIfMissing) dispatch({ type: types.PEOPLE_ADD_PEOPLE, user: withPendingPresence(person) });
      if (old && hasChanged(old, data)) dispatch({ type: types.PEOPLE_UPDATE_PEOPLE, data });
      // Runs even if the record hasn't changed, because the lists hold copies of their own.
      dispatch(updateOpenLists(person.id));
    } catch (error) {
      log.error('[People Action] updatePeopleData', (error as Error).stack);
    }
  };

export const addUsers =
  (told: Record<string, Person>): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    // Only people new to the store get their pending presence. For known people, the given record
    // is used as it is.
    const lay = (person: Person) => (peopleById.has(person.id) ? person : withPendingPresence(person));
    const users = Object.fromEntries(Object.entries(told).map(([id, person]) => [id, lay(person)]));
    // Dispatches even if nothing differs, so callers should leave out unchanged people, as
    // `addNamedPeople` does.
    dispatch({ type: types.PEOPLE_ADD_BULK_PEOPLE, users });
  };
