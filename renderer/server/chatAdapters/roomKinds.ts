/*
 * Decides what kind of room a payload or a stored chat describes, and derives from this what the
 * app may show or do. `roomClassOf` is the centre: it looks up the server's type and guesses from
 * the row only when no type was sent, and the small helpers after it each return one part of its
 * answer. The other functions work on stored chats or on names and need no lookup. Nothing is
 * stored between calls.
 */
import { log } from '../../foundation/log/log';
import type { Chat, ConvSubType, RoomKind } from './records';
import { isPayload, nonBlankOrNull, type Payload, textOrEmpty, toWholeNumber } from './valueRules';

/** Subtype of a group. A channel has "CH" instead. */
export const AD_HOC_SUB_TYPE = 'A';

/**
 * The kind and the subtype are kept together so that they can't contradict each other. 'GP' is
 * excluded because it is only read from older records and never assigned here.
 */
interface RoomClass {
  kind: RoomKind;
  subType: Exclude<ConvSubType, 'GP'> | null;
}

/**
 * These objects are shared by all results, and `roomClassOf` compares with `GROUP` by identity, so
 * they must be neither changed nor copied.
 */
const DIRECT: RoomClass = { kind: 'direct', subType: null };
const GROUP: RoomClass = { kind: 'group', subType: AD_HOC_SUB_TYPE };
const CHANNEL: RoomClass = { kind: 'channel', subType: 'CH' };
const OTHER_GROUP: RoomClass = { kind: 'group', subType: null };

/**
 * The keys must be lower case, because the second lookup in `roomClassOf` converts the type first.
 * The key type is `unknown` so that an unchecked value can be looked up directly.
 */
const CLASS_BY_TYPE = new Map<unknown, RoomClass>([
  ['direct', DIRECT],
  ['dm', DIRECT],
  ['one_on_one', DIRECT],
  ['group', GROUP],
  ['adhoc', GROUP],
  ['ad_hoc', GROUP],
  ['channel', CHANNEL],
  ['public_group', CHANNEL],
]);

/**
 * An explicit `is_group` decides first, also when sent as text. After that, a known other user
 * means a direct chat, whatever the member count. Without one, 3 members give a group and 2 a
 * direct chat. A channel is never guessed.
 */
function inferClass(row: Payload): RoomClass {
  const { is_group: isGroup } = row;
  if (isGroup === true || isGroup === 'true') return GROUP;
  if (isGroup === false || isGroup === 'false') return DIRECT;
  return row.other_user_id == null && toWholeNumber(row.member_count) > 2 ? GROUP : DIRECT;
}

/**
 * Returns whether a room is a direct chat, a group or a channel. If the server has sent no type, guesses this from the
 * rest of the payload.
 */
export function roomClassOf(roomType: unknown, row?: unknown): RoomClass {
  const known = CLASS_BY_TYPE.get(roomType);
  if (known) return known;
  // A type that was sent but isn't known never leads to a guess. 'Channel' is found in lower case,
  // while 'webinar' gives a group without a subtype.
  if (roomType != null && roomType !== '') {
    return CLASS_BY_TYPE.get(textOrEmpty(roomType).toLowerCase()) ?? OTHER_GROUP;
  }
  if (!isPayload(row)) return DIRECT;
  const inferred = inferClass(row);
  log.warn('[chatAdapters/toChat]', 'room payload has no room_type — inferred from the rest of the row', {
    roomId: row.id,
    isGroupChat: inferred === GROUP,
  });
  return inferred;
}

export const isGroupRoom = (roomType: unknown, row?: unknown): boolean => roomClassOf(roomType, row).kind !== 'direct';
export const convSubTypeOf = (roomType: unknown, row?: unknown) => roomClassOf(roomType, row).subType;
export const roomKindOf = (roomType: unknown, row?: unknown): RoomKind => roomClassOf(roomType, row).kind;

type ChannelMarks = Pick<Chat, 'isChannel' | 'convSubType'>;

/**
 * Accepts both subtypes of a channel, because stored chats may still have the older 'GP'.
 */
export function isChannelChat(chat: ChannelMarks | null | undefined): boolean {
  return Boolean(chat) && (chat?.isChannel === true || chat?.convSubType === 'CH' || chat?.convSubType === 'GP');
}

/**
 * A missing `canSendIM` counts as permission, so only an explicit false blocks posting. Even then,
 * the user can post if thread replies are explicitly allowed.
 */
export function canPostInChat(chat: Partial<Pick<Chat, 'canSendIM' | 'canReplyInThread'>> | null | undefined): boolean {
  return Boolean(chat) && (chat?.canSendIM !== false || chat?.canReplyInThread === true);
}

export function roomDisplayName(room: unknown): string {
  if (!isPayload(room)) return '';
  return nonBlankOrNull(room.display_name)?.trim() ?? textOrEmpty(room.name);
}

/**
 * A new room setting must be added here, or `roomFieldsOf` won't copy it. `satisfies` rejects
 * names that `Chat` doesn't have, and `as const` keeps the exact names for `RoomFields`.
 */
const ROOM_FIELDS = [
  'name',
  'topic',
  'photo',
  'imageUrl',
  'convSubType',
  'isAdhoc',
  'roomType',
  'isChannel',
  'isPublic',
  'archived',
  'archivedAt',
  'channelLook',
  'notifyLevel',
  'notifyLevelSetting',
  'defaultNotifyLevel',
  'memberCount',
  'onShiftCount',
  'orgSource',
  'serviceAccountKind',
  'isNoteToSelf',
  'createdById',
  'isMuted',
  'muteEndTime',
  'isPinned',
  'pinnedAt',
  'roomGroupId',
  'imPermission',
  'permissionCodes',
  'isRoomAdmin',
  'isTeamAdmin',
  'askAiProactiveEnabled',
  'sendRestriction',
  'deleteRestriction',
  'ackRestriction',
  'readReceiptRestriction',
  'retentionDays',
  'onLegalHold',
  'heldByOther',
  'roomCreatedAt',
  'canAddMembers',
  'canSeeMembers',
  'canSendIM',
  'canSendImportantMsg',
  'canRequestReadReceipt',
  'canDeleteSelfMessage',
  'canDeleteOtherMessage',
  'canUploadFile',
  'canReplyInThread',
  'canArchive',
  'canMakePrivate',
  'canMakePublic',
  'canEditDetails',
  'canEditRoom',
  'canDeleteForEveryone',
  'canLeave',
  'canPin',
  'canStopOrgSync',
  'canManageWebhooks',
  'canBroadcastMentions',
  'canClosePolls',
  'draftPreview',
] as const satisfies readonly (keyof Chat)[];

type RoomFields = Partial<Pick<Chat, (typeof ROOM_FIELDS)[number]>>;

/**
 * Returns the fields of a chat that come from the room's settings. A stored chat can be updated with them, without
 * changing the fields that only this app sets.
 */
export function roomFieldsOf(chat: Partial<Chat>): RoomFields {
  const fields: Record<string, unknown> = {};
  for (const name of ROOM_FIELDS) {
    // Checks for the field and not for its value, so a null is copied and can clear an old value.
    // A missing field stays missing and can't overwrite the stored one with undefined.
    if (Object.hasOwn(chat, name)) fields[name] = chat[name];
  }
  return fields;
}
