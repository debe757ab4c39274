import type { OnlineState } from '../foundation/presence';

type Id = string | number;

/** A person, group or channel that a dialog offers, or an email address that the user has typed. */
export interface PickerEntry {
  /** The ID of the person, or of the room of a group or channel. For an email address, the address itself. */
  id: Id;
  /** Undefined for an email address. */
  isGroup?: boolean;
  isEmail?: boolean;
  /** True for a person who is already a member of the room to which people are being added. */
  isTeamMember?: boolean;
  name?: string;
  photo?: string | null;
  hasDefaultImage?: boolean;
  onlineState?: OnlineState | null;
  lastActiveAt?: string | number | null;
  /** A short text that distinguishes people with the same name. */
  detail?: string;
}

export interface PresenceAndPhoto {
  id: Id;
  onlineState: PickerEntry['onlineState'];
  photo: PickerEntry['photo'];
}

export function withPresenceAndPhoto(entries: PickerEntry[], { id, onlineState, photo }: PresenceAndPhoto) {
  const at = entries.findIndex((entry) => entry.id === id);
  return at < 0 ? entries : entries.with(at, { ...(entries[at] as PickerEntry), onlineState, photo });
}

/** A Map keeps the order in which people were selected. A plain object would put numeric IDs first. */
export type PickedEntries = ReadonlyMap<Id, PickerEntry>;

/** Returns the key of an entry. A room and a person can have the same ID, so the key of a room is different. */
export const entryKey = ({ id, isGroup }: PickerEntry): Id => (isGroup ? `group-${id}` : id);

export const withEntry = (picked: PickedEntries, entry: PickerEntry): PickedEntries =>
  new Map(picked).set(entryKey(entry), entry);

export const withoutEntry = (picked: PickedEntries, removed: Id): PickedEntries =>
  new Map([...picked].filter(([key]) => key !== removed));
