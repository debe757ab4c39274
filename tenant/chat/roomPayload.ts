/*
 * Describes a room as one user sees it. roomPayload starts with fields that don't require a
 * membership, then adds those about the other person if otherPerson finds one. A member also gets
 * the last message, unread counts, capabilities, permission codes, draft and folder. The counts
 * are worked out from the messages and the membership at every call, so there are no stored totals
 * to keep up to date.
 */
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Membership, Person, Room } from '../company/records';
import { presenceOf } from '../presence/presence';
import { cardsOf } from './cards';
import { draftsOf } from './drafts';
import { isMasked } from './messagePayload';
import { isLocationRoom, membersOnShift } from './onShift';
import { groupsOf } from './roomGroups';
import { roomPhotoAddress } from './roomPhotos';
import { lastShown, mentions, otherPerson, previewText, unreadMessages } from './rooms';
import { storedText } from './storedText';

const MANY_MEMBERS = 50;

/**
 * Looks through all cards of the company. A card without a message gives undefined, which matches
 * no room.
 */
const hasCards = (company: Company, room: Room) =>
  [...cardsOf(company).values()].some(({ message }) => message?.room === room);

function otherPersonFields(company: Company, room: Room, viewer: Person) {
  const other = otherPerson(room, viewer);
  // Without another person, the `other_user_` fields are missing from the payload, not null.
  if (!other) return {};
  const avatar = avatarOf(company, other);
  const presence = presenceOf(company, other);
  return {
    other_user_id: other.id,
    other_user_name: other.name,
    other_user_avatar_url: avatar.url,
    other_user_avatar_updated_at: avatar.updatedAt,
    other_user_online: presence !== 'offline',
    other_user_presence_state: presence,
    ...(hasCards(company, room) && { service_account_kind: 'approvals' }),
  };
}

/**
 * `notify_level` is what applies now, and `notify_level_setting` is the member's own choice, or
 * null if they follow the default. The level of a member without a choice can therefore change as
 * a channel grows.
 */
export function notifyFields(room: Room, { notifyLevel }: Membership) {
  // The limit itself still counts as small: a channel with 50 members defaults to 'all', one with
  // 51 to 'mentions'.
  const usual = room.kind === 'channel' && room.members.size > MANY_MEMBERS ? 'mentions' : 'all';
  return { notify_level: notifyLevel ?? usual, notify_level_setting: notifyLevel, default_notify_level: usual };
}

function ownFields(company: Company, room: Room, membership: Membership) {
  const { muted } = membership;
  // `until` is null for a mute without an end. A mute whose time has passed counts as not muted,
  // although it is still stored in the membership. `mute_end_time` is null in both cases.
  const isMuted = muted !== null && (muted.until === null || muted.until > company.now());
  const unread = unreadMessages(room, membership);
  // Looks at all messages of the room, not just the unread ones, because reading a message doesn't
  // confirm it. A member's own requests don't count.
  const open = room.messages.filter(
    (message) => message.ask && message.author !== membership.person && !message.acknowledged.has(membership.person.id),
  );
  const important = open.filter((message) => message.ask === 'important').length;
  // Whatever isn't important is counted as a read receipt, so a new kind of `ask` would end up in
  // this number too.
  const readReceipts = open.length - important;
  return {
    unread_count: unread.length,
    is_unread: unread.length > 0,
    last_read_message_id: membership.lastReadId,
    has_self_mention: unread.some((message) => mentions(message, membership.person)),
    has_important_messages: important > 0,
    important_message_count: important,
    has_read_receipt_messages: readReceipts > 0,
    read_receipt_message_count: readReceipts,
    pinned_at: isoTime(membership.pinnedAt),
    is_pinned: membership.pinnedAt !== null,
    is_muted: isMuted,
    mute_end_time: isoTime((isMuted && muted.until) || null),
    ...notifyFields(room, membership),
  };
}

/**
 * Returns what a member can do, depending on their role and the room's permission codes. B or Y: every member, G or N:
 * admins of the room or the company, S: only the company's admins.
 */
export function capabilities(room: Room, { person, admin }: Membership) {
  // An admin of the company has the rights of a room admin in every room that they are a member
  // of.
  const isAdmin = admin || person.admin;
  // S is stricter than the other codes: it refuses a room admin who isn't an admin of the company.
  // Unknown and undefined codes are treated like G and N, so a missing permission is limited to
  // admins.
  const allows = (code: string | undefined) => code === 'B' || code === 'Y' || (code === 'S' ? person.admin : isAdmin);
  const isGroup = room.kind !== 'direct';
  const isOpen = room.archivedAt === null;
  // One permission code covers both important messages and read receipts. Channels offer neither,
  // whatever the code says.
  const mayAskToConfirm = isOpen && room.kind !== 'channel' && allows(room.permissions.important_msg_sender);
  // Archiving turns off sending, inviting, thread replies, uploads and pins, but not editing,
  // leaving or deleting. In a room that follows a group, not even admins can add members.
  // `can_make_private` and `can_make_public` are never both true, because they require opposite
  // values of `isPublic`.
  return {
    can_send_im: isOpen && allows(room.permissions.im_permission),
    can_send_important_msg: mayAskToConfirm,
    can_request_read_receipt: mayAskToConfirm,
    can_add_members: isOpen && isGroup && !room.followsGroup && allows(room.permissions.other_member_invite),
    can_see_members: allows(room.permissions.can_view_member),
    can_reply_in_thread: isOpen && room.kind === 'channel' && allows(room.permissions.thread_replies),
    can_delete_self_message: true,
    can_delete_other_message: isGroup && isAdmin,
    can_upload_file: isOpen,
    can_pin: isOpen,
    can_edit_details: isGroup && isAdmin,
    can_edit_room: isGroup && isAdmin,
    can_archive: room.kind === 'channel' && isAdmin,
    can_make_private: room.kind === 'channel' && room.isPublic && isAdmin,
    can_make_public: room.kind === 'channel' && !room.isPublic && isAdmin,
    can_delete_for_everyone: isGroup && isAdmin,
    can_leave: isGroup,
    can_broadcast_mentions: isGroup,
    can_close_polls: isGroup && isAdmin,
    can_manage_webhooks: room.kind === 'channel' && isAdmin,
  };
}

/**
 * The preview is masked for this viewer like the message itself, so a chat list doesn't reveal a
 * text that still has to be confirmed. If lastShown finds no message, all three fields are null.
 */
function lastMessageFields(room: Room, viewer: Person) {
  const last = lastShown(room);
  return {
    last_message_id: last?.id ?? null,
    last_message_at: isoTime(last?.createdAt ?? null),
    last_message_preview: last
      ? {
          id: last.id,
          user_id: last.author.id,
          user_name: last.author.name,
          body: isMasked(last, viewer) ? '' : storedText(previewText(last)),
          created_at: isoTime(last.createdAt),
          has_attachments: last.files.length > 0,
        }
      : null,
  };
}

/**
 * Tries the room's own name, then the other person's, then the viewer's for a note to self, and
 * last the members' first names. `??` moves on for null and undefined but not for an empty string.
 */
export const displayName = (room: Room, viewer: Person): string =>
  room.name ?? otherPerson(room, viewer)?.name ?? (room.noteToSelf ? viewer.name : groupName(room, viewer));

/** Describes a room for one user. Users who aren't members only get what the channel directory shows. */
export function roomPayload(company: Company, room: Room, viewer: Person) {
  // Decides between the short and the full description. Fields for members are left out for
  // others, so clients should check `joined` before they read them.
  const membership = room.members.get(viewer.id);
  return {
    id: room.id,
    room_type: room.kind,
    name: room.name,
    display_name: displayName(room, viewer),
    topic: room.topic,
    avatar: room.look,
    image_url: roomPhotoAddress(company, room),
    is_note_to_self: room.noteToSelf,
    is_public: room.isPublic,
    ask_ai_proactive_enabled: room.hasProactiveHelp,
    archived: room.archivedAt !== null,
    archived_at: isoTime(room.archivedAt),
    created_at: isoTime(room.createdAt),
    updated_at: isoTime(room.messages.at(-1)?.createdAt ?? room.createdAt),
    created_by_id: room.createdBy.id,
    member_count: room.members.size,
    org_source: isLocationRoom(company, room) ? 'location' : room.followsGroup ? 'group' : null,
    enable_chat_reaction: true,
    joined: membership !== undefined,
    ...otherPersonFields(company, room, viewer),
    ...(membership
      ? {
          ...lastMessageFields(room, viewer),
          ...ownFields(company, room, membership),
          ...capabilities(room, membership),
          ...room.permissions,
          on_shift_count: room.kind === 'direct' ? null : membersOnShift(room).length,
          draft_preview: draftsOf(company, viewer).get(room)?.body ?? null,
          room_group_id: groupsOf(company, viewer).find((group) => group.roomIds.includes(room.id))?.id ?? null,
          is_room_admin: membership.admin,
          is_team_admin: membership.admin || viewer.admin,
        }
      : {}),
  };
}

/**
 * Leaves out the viewer, so members of the same unnamed group see different names for it. If
 * nobody else is in the room, the result is an empty string.
 */
function groupName(room: Room, viewer: Person): string {
  const names = [...room.members.values()].filter((each) => each.person !== viewer).map((each) => each.person.name);
  // Keeps the part before the first space: "Lena Fischer" and "Len Fischer" become "Lena, Len".
  return names.map((name) => name.split(' ')[0]).join(', ');
}
