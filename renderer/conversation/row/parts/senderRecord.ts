import type { Message, Person } from '../../../server/chatAdapters/records';

export type Sender = Partial<Omit<Person, 'id' | 'name' | 'photo' | 'hasDefaultImage'>> &
  Pick<Person, 'name' | 'photo' | 'hasDefaultImage'> & { id: number | null };

interface PeopleById {
  get(id: number | null): Person | undefined;
}

const isNamedPerson = ({ name }: Person): boolean => Boolean(name?.trim());

/**
 * Returns the message's author from the store. If the store doesn't have their name, missing data comes from the
 * message.
 */
export function senderRecord(
  peopleById: PeopleById,
  { userId, userName, userImage }: Pick<Message, 'userId' | 'userName' | 'userImage'>,
): Sender {
  const known = peopleById.get(userId);
  if (known && isNamedPerson(known)) return known;
  const photo = known?.photo || userImage || '';
  return {
    ...known,
    id: known?.id ?? userId,
    name: userName ?? '',
    photo,
    hasDefaultImage: known?.photo ? known.hasDefaultImage === true : !photo,
  };
}
