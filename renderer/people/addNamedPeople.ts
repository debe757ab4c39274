import type { AppThunk } from '../foundation/store/store';
import type { Person } from '../server/chatAdapters/records';
import { toMember } from '../server/chatAdapters/toMember';
import { addUsers } from './addUpdatePeopleData';

/** The data about a person that a room or a message contains. */
export type NamedPerson = Pick<Person, 'id' | 'name' | 'photo'> & Partial<Pick<Person, 'presenceId' | 'onlineState'>>;

function lay(told: NamedPerson, known: Person | undefined): Person | undefined {
  const { photo, ...fields } = told;
  const photoFields = photo ? { photo, imageUrl: photo, hasDefaultImage: false } : {};
  const changes = { ...fields, name: told.name || known?.name || '', ...photoFields };
  const isKnown = known && Object.entries(changes).every(([field, value]) => known[field as keyof Person] === value);
  return isKnown ? known : { ...((known ?? toMember({ id: told.id })) as Person), ...changes };
}

/**
 * Stores people whose names came with other data, for example with the members of a room. All of them are stored in a
 * single update.
 */
export const addNamedPeople =
  (people: readonly NamedPerson[]): AppThunk =>
  (dispatch, getState) => {
    const { peopleById } = getState().peopleData;
    const changed: Record<string, Person> = {};
    for (const told of people) {
      const known = peopleById.get(told.id);
      const person = lay(told, known);
      if (person && person !== known) changed[told.id] = person;
    }
    if (Object.keys(changed).length > 0) dispatch(addUsers(changed));
  };
