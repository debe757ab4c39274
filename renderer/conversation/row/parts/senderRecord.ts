import type { Message, Person } from '../../../server/chatAdapters/records';

/** What a row shows of who wrote the message. */
export type Sender = Partial<Omit<Person, 'id' | 'name' | 'photo' | 'hasDefaultImage'>> &
  Pick<Person, 'name' | 'photo' | 'hasDefaultImage'> & { id: number | null };

interface PeopleById {
  get(id: number | null): Person | undefined;
}

const isNamed = (person: Person | null | undefined): boolean => Boolean(person?.name?.trim());

/** A person's record when it has a name, else what the message itself tells of its author. */
export function senderRecord(
  author: Person | null | undefined,
  peopleById: PeopleById,
  { userId, userName, userImage }: Pick<Message, 'userId' | 'userName' | 'userImage'>,
): Sender {
  if (author && isNamed(author)) return author;
  const known = peopleById.get(userId);
  if (known && isNamed(known)) return known;
  const base = author ?? known;
  const photo = base?.photo || userImage || '';
  return {
    ...base,
    id: base?.id ?? userId,
    name: userName ?? '',
    photo,
    hasDefaultImage: base?.photo ? base.hasDefaultImage === true : !photo,
  };
}
