import type { RootState } from '../../foundation/store/store';
import type { PickerEntry } from '../../modals/pickerEntries';
import type { Person } from '../../server/chatAdapters/records';
import type { PersonChip } from '../picker/ChipField';
import type { PickerRow } from '../picker/PeoplePickerRow';

type People = RootState['peopleData']['peopleById'];
type Teams = RootState['teamData']['teamById'];

/** What is known of the person, group or channel of an entry; undefined while its name isn't. */
function recordOf({ id, isGroup }: PickerEntry, people: People, teams: Teams) {
  const record: Partial<Person> | undefined = isGroup ? (teams.get(id) as Partial<Person> | undefined) : people.get(id);
  if (!record?.name) return undefined;
  const { name, photo, iconProps, hasDefaultImage, onlineState } = record;
  return { name, photo, iconProps, hasDefaultImage, onlineState };
}

/** The people, groups and channels that the dialog offers. */
export const conversationRows = (
  entries: readonly PickerEntry[],
  people: People,
  teams: Teams,
): PickerRow<PickerEntry>[] =>
  entries.flatMap((entry) => {
    const record = recordOf(entry, people, teams);
    const key = `${entry.isGroup ? 'group' : 'person'}-${entry.id}`;
    return record ? [{ ...record, key, value: entry, time: entry.lastActiveAt ?? undefined }] : [];
  });

/** Those who are picked. An address stands for itself. */
export const conversationChips = (entries: Iterable<PickerEntry>, people: People, teams: Teams): PersonChip[] =>
  [...entries].flatMap((entry): PersonChip[] => {
    const { id, name, isEmail, isGroup } = entry;
    if (isEmail) return [{ key: id, name: name ?? String(id), hasDefaultImage: true }];
    const record = recordOf(entry, people, teams);
    return record ? [{ ...record, key: id, ...(!isGroup && { personId: Number(id) }) }] : [];
  });
