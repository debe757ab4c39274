/*
 * Decides which entries the conversation menu offers, without touching the store or the UI.
 * `conversationMenuOffer` works out the common entries and adds a group part, a channel part or
 * neither, depending on the chat's kind. Rights must be exactly true in most checks, so a right
 * that the server hasn't sent counts as not granted.
 */
import { chatHasUnread } from '../../../chats/store/unreadRules';
import { isDesktopBuild } from '../../../foundation/identity/appIdentity';
import type { Team } from '../../../people/teams/teamDataSlice';
import type { Chat, Restriction } from '../../../server/chatAdapters/records';
import { isChannelChat } from '../../../server/chatAdapters/roomKinds';

/** What the menu needs to know about the signed-in user. */
export interface MenuPerson {
  id: number | string;
  isRestricted: boolean;
  canCreateChannels: boolean;
  /** True when the chat contains a message by the user that can be deleted. */
  hasOwnMessage: boolean;
  /** True while failed messages are being sent again. */
  isResending: boolean;
}

type GroupOffer = { edit: boolean; delete: boolean; refusal: Restriction | null; leave: boolean; makeChannel: boolean };

type ChannelOffer = Record<
  'settings' | 'webhooks' | 'makePrivate' | 'makePublic' | 'archive' | 'leave' | 'delete',
  boolean
> & { refusal: Restriction | null };

/**
 * Shared by all calls for restricted users, so callers must not change it.
 */
const NO_CHANNEL: ChannelOffer = {
  settings: false,
  webhooks: false,
  makePrivate: false,
  makePublic: false,
  archive: false,
  leave: false,
  delete: false,
  refusal: null,
};

function groupOffer(chat: Chat, team: Team | undefined, person: MenuPerson): GroupOffer {
  const isFree = !person.isRestricted;
  // The team record takes precedence over the chat.
  const creatorId = team?.creatorId ?? chat.createdById;
  const canDelete = isFree && chat.canDeleteForEveryone === true;
  // The IDs are converted because the user's can be a string: '7' and 7 both become 7, so the
  // creator isn't offered to leave. Leaving is the one entry here that a restricted user can still
  // get.
  return {
    edit: isFree && chat.canEditRoom === true,
    delete: canDelete,
    refusal: isFree && !canDelete && chat.deleteRestriction?.message ? chat.deleteRestriction : null,
    leave: Number(creatorId) !== Number(person.id),
    makeChannel: isFree && person.canCreateChannels && chat.isRoomAdmin === true,
  };
}

function channelOffer(chat: Chat, { isRestricted }: MenuPerson): ChannelOffer {
  if (isRestricted) return NO_CHANNEL;
  const canDelete = chat.canDeleteForEveryone === true;
  // `makePrivate` and `makePublic` exclude each other. An unknown `isPublic` counts as not public.
  return {
    settings: chat.canEditDetails === true,
    webhooks: chat.canManageWebhooks === true,
    makePrivate: chat.isPublic === true && chat.canMakePrivate === true,
    makePublic: !chat.isPublic && chat.canMakePublic === true,
    archive: !chat.archived && chat.canArchive === true,
    leave: chat.canLeave === true,
    delete: canDelete,
    refusal: canDelete ? null : (chat.deleteRestriction ?? null),
  };
}

export function conversationMenuOffer(chat: Chat, team: Team | undefined, person: MenuPerson) {
  const isChannel = isChannelChat(chat);
  // Subtype 'A' selects the group part and rules out opening in the browser.
  const isAdhocGroup = chat.isGroupChat && (team?.convSubType ?? chat.convSubType) === 'A';
  const withOthers = !chat.isNoteToSelf;
  // The right to delete other people's messages is enough by itself. The right to delete one's own
  // only counts if the chat contains such a message.
  const canDelete = chat.canDeleteOtherMessage || (chat.canDeleteSelfMessage && person.hasOwnMessage);
  return {
    withOthers,
    copyLink: withOthers && chat.teamId !== null,
    openInBrowser: withOthers && chat.teamId !== null && isDesktopBuild && !isAdhocGroup,
    markRead: chatHasUnread(chat),
    deleteMessages: canDelete && !person.isRestricted && !person.isResending,
    group: isAdhocGroup ? groupOffer(chat, team, person) : null,
    channel: isChannel ? channelOffer(chat, person) : null,
  };
}

export type { ChannelOffer, GroupOffer };
