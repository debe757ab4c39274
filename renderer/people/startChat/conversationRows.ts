import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { RootState } from '../../foundation/store/store';
import type { PickerEntry } from '../../modals/pickerEntries';
import { isChannelChat } from '../../server/chatAdapters/roomTests';
import type { PersonChip } from '../picker/ChipField';
import type { PickerRow } from '../picker/PeoplePickerRow';
import { tellApart } from '../picker/tellApart';

/** Where what an entry shows is looked up. */
type Known = Pick<RootState, 'peopleData' | 'teamData' | 'chats'>;

/** What is known of the person, group or channel of an entry; undefined while its name isn't. */
function recordOf({ id, isGroup }: PickerEntry, known: Known) {
  if (!isGroup) {
    const person = known.peopleData.peopleById.get(id);
    if (!person?.name) return undefined;
    const { name, photo, iconProps, hasDefaultImage, onlineState } = person;
    return { name, photo, iconProps, hasDefaultImage, onlineState };
  }
  const team = known.teamData.teamById.get(id);
  if (!team?.name) return undefined;
  const { name, photo, iconProps, hasDefaultImage } = team;
  const chat = findChatByRoomId(known, id);
  return { name, photo, iconProps, hasDefaultImage, ...(isChannelChat(chat) && { channel: chat }) };
}

/** The people, groups and channels that the dialog offers. */
export const conversationRows = (entries: readonly PickerEntry[], known: Known): PickerRow<PickerEntry>[] =>
  tellApart(
    entries.flatMap((entry) => {
      const record = recordOf(entry, known);
      const key = `${entry.isGroup ? 'group' : 'person'}-${entry.id}`;
      const { detail: lookaheadValue, lastActiveAt } = entry;
      return record ? [{ ...record, key, value: entry, lookaheadValue, time: lastActiveAt ?? undefined }] : [];
    }),
  );

/** Those who are picked. An address stands for itself. */
export const conversationChips = (entries: Iterable<PickerEntry>, known: Known): PersonChip[] =>
  [...entries].flatMap((entry): PersonChip[] => {
    const { id, name, isEmail, isGroup } = entry;
    if (isEmail) return [{ key: id, name: name ?? String(id), hasDefaultImage: true }];
    const record = recordOf(entry, known);
    return record ? [{ ...record, key: id, ...(!isGroup && { personId: Number(id) }) }] : [];
  });
