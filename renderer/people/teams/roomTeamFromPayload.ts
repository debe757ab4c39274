/*
 * Builds a team record from two sources. Names, photo and counts come from the server's raw room,
 * while the mute state and last activity come from `chat`, so changes that a caller has merged
 * into `chat` are kept.
 */
import { isDefaultPhoto } from '../../foundation/utils/isDefaultPhoto';
import type { Chat } from '../../server/chatAdapters/records';
import { roomDisplayName } from '../../server/chatAdapters/roomKinds';
import { filledTextOrNull, type Payload } from '../../server/chatAdapters/valueRules';
import type { Team } from './teamDataSlice';

function photoOf(room: Payload): string | null {
  // The first filled address wins, so `photo` is used only if the other two are empty.
  const address = [room.image_url, room.photo_50x50, room.photo].map(filledTextOrNull).find(Boolean);
  return address?.replace('sub_type=thumbnail_preview', 'sub_type=thumbnail') ?? null;
}

/** Creates the record of a group or channel. `room` is the server's data, and `chat` was created from it. */
export function roomTeamFromPayload(room: Payload, chat: Chat): Team {
  const photo = photoOf(room);
  // A missing or non-numeric count becomes 0. Both member counts below use this number.
  const memberCount = Number(room.member_count) || 0;
  return {
    id: chat.teamId ?? 0,
    creatorId: Number(room.created_by_id) || 0,
    name: roomDisplayName(room) || (filledTextOrNull(room.topic) ?? ''),
    photo,
    hasDefaultImage: isDefaultPhoto(photo),
    isMuted: chat.isMuted,
    muteEndTime: chat.muteEndTime ? String(chat.muteEndTime) : null,
    convSubType: chat.convSubType ?? null,
    totalActiveMembersCount: memberCount,
    lastActiveAt: chat.lastMsgCreatedAt || null,
    memberCount,
    isChatEnabled: true,
    iconProps: null,
    teamPage: '',
  };
}
