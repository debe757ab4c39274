import type { OnlineState } from '../foundation/presence';

type Id = string | number;

/** A person, group or channel that a dialog offers, or an e-mail address that somebody typed. */
export interface PickerEntry {
  /** The person, the room of a group or channel, or the address. */
  id: Id;
  /** An address has none. */
  isGroup?: boolean;
  isEmail?: boolean;
  /** Already in the room that people are being added to. */
  isTeamMember?: boolean;
  name?: string;
  photo?: string | null;
  hasDefaultImage?: boolean;
  onlineState?: OnlineState | null;
  lastActiveAt?: string | number | null;
  /** Tells people of one name apart. */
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

/** Maps, not records: those would list numbers first, and people expect their own order. */
export type PickedEntries = ReadonlyMap<Id, PickerEntry>;

export const withEntry = (picked: PickedEntries, entry: PickerEntry): PickedEntries =>
  new Map(picked).set(entry.id, entry);

export const withoutEntry = (picked: PickedEntries, id: Id): PickedEntries =>
  new Map([...picked].filter(([key]) => key !== id));
