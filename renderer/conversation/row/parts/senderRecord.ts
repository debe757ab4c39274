import type { Message, Person } from '../../../server/chatAdapters/records';

/** What a row shows of who wrote the message. */
export type Sender = Partial<Omit<Person, 'id' | 'name' | 'photo' | 'hasDefaultImage'>> &
  Pick<Person, 'name' | 'photo' | 'hasDefaultImage'> & { id: number | null };

interface PeopleById {
  get(id: number | null): Person | undefined;
}

/** A person's record when it has a name, else what the message itself tells of its author. */
export function senderRecord(
  peopleById: PeopleById,
  { userId, userName, userImage }: Pick<Message, 'userId' | 'userName' | 'userImage'>,
): Sender {
  const known = peopleById.get(userId);
  if (known?.name?.trim()) return known;
  const photo = known?.photo || userImage || '';
  return {
    ...known,
    id: known?.id ?? userId,
    name: userName ?? '',
    photo,
    hasDefaultImage: known?.photo ? known.hasDefaultImage === true : !photo,
  };
}
