/*
 * Converts channels and deleted rooms to rows for lists. Similar channels and channel rows share
 * their basic fields, and a channel row adds its topic, state and the payload itself. Values the
 * server didn't send stay null where a default would claim something untrue.
 */
import { toChannelLook } from './channelLook';
import type { ChannelRow, DeletedRoomRow, SimilarChannel } from './records';
import { toPersonRef } from './toCard';
import {
  countOrNull,
  flag,
  isPayload,
  millisOrNull,
  type Payload,
  textOrEmpty,
  toRestriction,
  toWholeNumber,
  trimmedText,
} from './valueRules';

const MAX_PARTICIPANTS = 3;

/**
 * Null means that the server didn't say, which callers can tell apart from false.
 */
const booleanOrNull = (value: unknown): boolean | null => (typeof value === 'boolean' ? value : null);

const similarFields = (channel: Payload): SimilarChannel => ({
  id: toWholeNumber(channel.id),
  name: textOrEmpty(channel.name),
  isPublic: flag(channel.is_public),
  look: toChannelLook(channel.avatar),
  joined: flag(channel.joined),
  memberCount: countOrNull(channel.member_count),
});

export function toSimilarChannel(channel: unknown): SimilarChannel | null {
  return isPayload(channel) && channel.id != null ? similarFields(channel) : null;
}

export function toChannelRow(channel: unknown): ChannelRow | null {
  // Only a missing ID is rejected here. A deleted room is also rejected if its ID converts to 0.
  if (!isPayload(channel) || channel.id == null) return null;
  return {
    ...similarFields(channel),
    topic: textOrEmpty(channel.topic),
    archived: flag(channel.archived),
    joinRestriction: toRestriction(channel.join_restriction)?.message ?? null,
    raw: channel,
  };
}

export function toDeletedRoomRow(room: unknown): DeletedRoomRow | null {
  const id = isPayload(room) ? toWholeNumber(room.id) : 0;
  if (!isPayload(room) || !id) return null;
  const { room_type: type, participants } = room;
  // Blank names are removed before the list is cut to its limit. For "Ana", "", "Ben" and "Cy",
  // all three real names remain.
  const names = Array.isArray(participants) ? participants.map(trimmedText).filter(Boolean) : [];
  const deletedBy = toPersonRef(room.discarded_by);
  // Room types other than 'channel' and 'direct' count as 'group', and only a channel gets a look.
  return {
    id,
    name: trimmedText(room.name),
    kind: type === 'channel' || type === 'direct' ? type : 'group',
    memberCount: countOrNull(room.member_count),
    participants: names.slice(0, MAX_PARTICIPANTS),
    deletedAt: millisOrNull(room.discarded_at),
    deletedBy: deletedBy && { id: deletedBy.id, name: deletedBy.name.trim() },
    legalHold: booleanOrNull(room.legal_hold),
    restorableUntil: millisOrNull(room.restorable_until),
    canRestore: booleanOrNull(room.can_restore),
    isPublic: booleanOrNull(room.is_public),
    look: type === 'channel' ? toChannelLook(room.avatar) : null,
    displayName: trimmedText(room.display_name) || null,
  };
}
