import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { RootState } from '../../foundation/store/store';
import { entryKey, type PickerEntry } from '../../modals/pickerEntries';
import { isChannelChat } from '../../server/chatAdapters/roomKinds';
import type { PersonChip } from '../picker/ChipField';
import { hideRedundantDetails } from '../picker/hideRedundantDetails';
import type { PickerRow } from '../picker/PeoplePickerRow';

/** The parts of the store that contain names and photos. */
type Known = Pick<RootState, 'peopleData' | 'teamData' | 'chats'>;

/** Returns the name and photo of a person, group or channel. Undefined while the name is unknown. */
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

/** Returns the rows for the list in the dialog that starts a chat. Entries without a known name are left out. */
export const conversationRows = (entries: readonly PickerEntry[], known: Known): PickerRow<PickerEntry>[] =>
  hideRedundantDetails(
    entries.flatMap((entry) => {
      const record = recordOf(entry, known);
      const key = `${entry.isGroup ? 'group' : 'person'}-${entry.id}`;
      const { detail: lookaheadValue, lastActiveAt } = entry;
      return record ? [{ ...record, key, value: entry, lookaheadValue, time: lastActiveAt ?? undefined }] : [];
    }),
  );

/** Returns the chosen people, groups and channels. An email address is shown as text. */
export const conversationChips = (entries: Iterable<PickerEntry>, known: Known): PersonChip[] =>
  [...entries].flatMap((entry): PersonChip[] => {
    const { id, name, isEmail, isGroup } = entry;
    if (isEmail) return [{ key: id, name: name ?? String(id), hasDefaultImage: true }];
    const record = recordOf(entry, known);
    return record ? [{ ...record, key: entryKey(entry), ...(!isGroup && { personId: Number(id) }) }] : [];
  });
