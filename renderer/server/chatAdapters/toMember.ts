import { type OnlineState, PRESENCE_IDLE_ID, PRESENCE_ONLINE_ID, toOnlineState } from '../../foundation/presence';
import { photoUrl } from './photoUrl';
import type { Person } from './records';
import { filledTextOrNull, flag, isPayload, millisOrNull, type Payload, toMillis, toWholeNumber } from './valueRules';

/** Stands for an unknown presence, which the app shows as offline. */
const PRESENCE_UNKNOWN_ID = 9;

function nameOf(user: Payload): string {
  const parts = [user.first_name, user.last_name].map(filledTextOrNull).filter(Boolean);
  return (
    filledTextOrNull(user.full_name) ??
    filledTextOrNull(user.name) ??
    (parts.join(' ').trim() ? parts.join(' ') : (filledTextOrNull(user.email) ?? ''))
  );
}

/**
 * Converts a user or a room member from the server to a person. The member can be the value itself or its `member`
 * field.
 */
export function toMember(value: unknown): Person | null {
  if (!isPayload(value)) return null;
  const member = isPayload(value.member) ? value.member : value;
  const user = isPayload(member.user) ? member.user : member;
  const email = filledTextOrNull(user.email);
  const photo = photoUrl(user.avatar_url, user.avatar_updated_at);
  const role = filledTextOrNull(member.role);
  return {
    id: toWholeNumber(user.id),
    memberId: toWholeNumber(member.id),
    name: nameOf(user),
    email,
    photo,
    imageUrl: photo,
    hasDefaultImage: !photo,
    onlineState: toOnlineState(PRESENCE_UNKNOWN_ID),
    statusMsg: '',
    type: 'E',
    mention: email,
    lastActiveAt: millisOrNull(user.last_activity_at),
    lastInteractedAt: null,
    isDnd: false,
    level: 0,
    points: 0,
    pointsToNextLevel: 0,
    levelImg: '',
    iconProps: null,
    presenceId: PRESENCE_UNKNOWN_ID,
    customStatusData: null,
    lookaheadValue: '',
    role,
    isAdmin: role === 'admin' || flag(member.is_admin),
    joinedAt: toMillis(member.joined_at ?? member.created_at),
  };
}

function partnerPresenceId(room: Payload): number {
  const state = room.other_user_presence_state;
  if (state === 'idle') return PRESENCE_IDLE_ID;
  if (state === 'online') return PRESENCE_ONLINE_ID;
  const isOnline = room.other_user_online === true || room.other_user_presence === 'online';
  return state !== 'offline' && isOnline ? PRESENCE_ONLINE_ID : 0;
}

/**
 * Returns the presence of the other person in a direct chat. Returns no fields when the server has sent no presence, so
 * that an update doesn't overwrite the known one.
 */
export function partnerPresenceFields(room: unknown): { presenceId?: number; onlineState?: OnlineState } {
  if (!isPayload(room)) return {};
  if ((room.other_user_online ?? room.other_user_presence ?? room.other_user_presence_state) == null) return {};
  const presenceId = partnerPresenceId(room);
  return { presenceId, onlineState: toOnlineState(presenceId) };
}
