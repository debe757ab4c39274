import { presenceIdFromServer, toOnlineState } from '../foundation/presence';
import { isDefaultPhoto } from '../foundation/utils/isDefaultPhoto';
import type { Person } from '../server/chatAdapters/records';
import { toMember } from '../server/chatAdapters/toMember';
import { isPayload } from '../server/chatAdapters/valueRules';
import { toPersonRecord } from './toPersonRecord';

/**
 * Converts a person from the directory or a profile. `onlineState` is null when the server doesn't send it. Callers
 * then keep the presence that they know from events.
 */
export function toColleague(user: unknown): Person | null {
  if (!isPayload(user)) return null;
  const picture = isPayload(user.profile_picture) ? user.profile_picture : {};
  const member = toMember({ ...user, avatar_url: picture.thumbnail_url || picture.full_url || user.avatar_url });
  if (!member?.id) return null;
  const photo = member.photo?.replace('sub_type=thumbnail_preview', 'sub_type=thumbnail') ?? null;
  const presenceId = presenceIdFromServer(user);
  return toPersonRecord({
    ...member,
    photo,
    hasDefaultImage: isDefaultPhoto(photo),
    iconProps: isPayload(user.icon_properties) ? (user.icon_properties as Person['iconProps']) : null,
    presenceId: presenceId ?? 0,
    onlineState: presenceId === undefined ? null : toOnlineState(presenceId),
  });
}
