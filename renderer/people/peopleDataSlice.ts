import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { combineReducers } from '../foundation/store/combineReducers';
import { Table } from '../foundation/store/Table';
import type { Person } from '../server/chatAdapters/records';
import { keepKnownPresence, keepRealPhoto } from './keepKnownFields';

export const peopleActionTypes = {
  PEOPLE_ADD_PEOPLE: 'PEOPLE_ADD_PEOPLE',
  PEOPLE_ADD_BULK_PEOPLE: 'PEOPLE_ADD_BULK_PEOPLE',
  PEOPLE_UPDATE_PEOPLE: 'PEOPLE_UPDATE_PEOPLE',
  PEOPLE_GETLIST_PROGRESS: 'PEOPLE_GETLIST_PROGRESS',
  PEOPLE_CHANGE_ISDIRTY: 'PEOPLE_CHANGE_ISDIRTY',
  PEOPLE_ADD_PEOPLE_ID: 'PEOPLE_ADD_PEOPLE_ID',
  PEOPLE_SORT_CHANGE: 'PEOPLE_SORT_CHANGE',
  PEOPLE_STOP_PAGINATION: 'PEOPLE_STOP_PAGINATION',
} as const;

export type PeopleSort = 'OnlineState' | 'Name' | 'LastInteractedAt';

/**
 * The fields of a person that are known so far. For example, a presence event contains only the ID and the presence.
 */
export type PersonFields = Partial<Person> & Pick<Person, 'id'>;

/** Number of people on a page of the directory. The first page is saved and shown at the next start. */
export const PEOPLE_PAGE = 30;

const types = peopleActionTypes;
const SORT_STORED = '_sort_people_panel';

function stored<Value>(key: string, fallback: Value): Value {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null') ?? fallback;
  } catch {
    return fallback;
  }
}

/** Returns the saved people, who are shown after a start until the directory has loaded. */
export const storedPeople = () => stored<Record<string, Person>>('peopleById', {});

function withPerson(people: Table<Person>, person: Person): Table<Person> {
  const known = people.get(person.id);
  const kept = known ? { ...keepRealPhoto(known, person), ...keepKnownPresence(known, person) } : {};
  return people.with(person.id, { ...person, ...kept });
}

const peopleById: Reducer<Table<Person>> = (people = Table.of(storedPeople()), action: UnknownAction) => {
  if (action.type === types.PEOPLE_ADD_PEOPLE) {
    const { user } = action as unknown as { user: Person };
    return people.with(user.id, user);
  }
  if (action.type === types.PEOPLE_ADD_BULK_PEOPLE) {
    const { users } = action as unknown as { users: Record<string, Person> };
    return Object.values(users).reduce(withPerson, people);
  }
  if (action.type === types.PEOPLE_UPDATE_PEOPLE) {
    const { data } = action as unknown as { data: PersonFields };
    const given = Object.fromEntries(Object.entries(data).filter(([, value]) => value !== undefined));
    return people.with(data.id, { ...(people.get(data.id) as Person), ...given });
  }
  return people;
};

/**
 * Creates a reducer for a single value. Actions of the given type contain the new value in the property that `field`
 * names.
 */
function held<Value>(type: string, field: string, initial: () => Value): Reducer<Value> {
  return (value = initial(), action: UnknownAction) => (action.type === type ? (action[field] as Value) : value);
}

export const peopleDataReducer = combineReducers({
  peopleById,
  peopleIds: held(types.PEOPLE_ADD_PEOPLE_ID, 'ids', () => stored<number[]>('peopleIds', [])),
  inProgress: held(types.PEOPLE_GETLIST_PROGRESS, 'inProgress', () => false),
  isDirty: held(types.PEOPLE_CHANGE_ISDIRTY, 'isDirty', () => true),
  sortPeoplePanel: held(
    types.PEOPLE_SORT_CHANGE,
    'data',
    () => (localStorage.getItem(SORT_STORED) ?? 'LastInteractedAt') as PeopleSort,
  ),
  stopPagination: held(types.PEOPLE_STOP_PAGINATION, 'data', () => false),
});

export const setProgress = (inProgress: boolean) => ({ type: types.PEOPLE_GETLIST_PROGRESS, inProgress });
export const setIsDirty = (isDirty: boolean) => ({ type: types.PEOPLE_CHANGE_ISDIRTY, isDirty });
export const setPeopleIds = (ids: number[]) => ({ type: types.PEOPLE_ADD_PEOPLE_ID, ids });
export const setStopPagination = (data: boolean) => ({ type: types.PEOPLE_STOP_PAGINATION, data });
export function setsortPeoplePanel(data: PeopleSort) {
  localStorage.setItem(SORT_STORED, data);
  return { type: types.PEOPLE_SORT_CHANGE, data };
}
