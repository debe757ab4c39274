/*
 * Checks which menu entries are offered for different chats and users. Each row changes a chat or
 * person that starts with full rights, and `offered` reduces the resulting offer to a string of
 * entry names that is compared with the expected one.
 */
import { expect, it } from 'vitest';
import type { Chat } from '../../../server/chatAdapters/records';
import { aChat } from '../../../server/chatAdapters/testRecords';
import { conversationMenuOffer, type MenuPerson } from './conversationMenuOffer';

/**
 * The ID matches `createdById` of `group` below, which makes that group the user's own.
 */
const me: MenuPerson = {
  id: 7,
  isRestricted: false,
  canCreateChannels: true,
  hasOwnMessage: true,
  isResending: false,
};
/**
 * Everything is allowed here, so an entry missing from a row's result is due to the chat's kind or
 * state, or to what the row overrides.
 */
const rights = {
  canEditRoom: true,
  canEditDetails: true,
  canManageWebhooks: true,
  canMakePrivate: true,
  canMakePublic: true,
  canArchive: true,
  canLeave: true,
  canDeleteForEveryone: true,
  canDeleteSelfMessage: true,
  isRoomAdmin: true,
};
/**
 * Being public, it offers `makePrivate` and not `makePublic`, although both rights are granted.
 */
const channel: Partial<Chat> = { ...rights, isPublic: true };
const group: Partial<Chat> = { ...rights, roomType: 'group', isChannel: false, convSubType: 'A', createdById: 7 };
const held = { code: 'legal_hold', message: 'On hold.' };

function offered(chat: Partial<Chat>, person: Partial<MenuPerson> = {}): string {
  const {
    group: ofGroup,
    channel: ofChannel,
    ...common
  } = conversationMenuOffer(aChat(chat), undefined, {
    ...me,
    ...person,
  });
  // Spreading null adds nothing, so the part that doesn't apply disappears. Group and channel
  // share names such as `leave`, which would overwrite each other if a chat had both parts.
  const entries = Object.entries({ ...common, ...ofGroup, ...ofChannel });
  // A refusal is an object and counts as offered by being truthy. The names keep the order of the
  // properties in the offer.
  return entries.flatMap(([name, isOffered]) => (isOffered ? name : [])).join(' ');
}

const link = 'withOthers copyLink';

it.each<[what: string, chat: Partial<Chat>, person: Partial<MenuPerson>, offer: string]>([
  ['a channel', channel, {}, `${link} openInBrowser deleteMessages settings webhooks makePrivate archive leave delete`],
  [
    'a private channel that is archived',
    { ...channel, isPublic: false, archived: true },
    { hasOwnMessage: false },
    `${link} openInBrowser settings webhooks makePublic leave delete`,
  ],
  ['a channel, for a restricted user', channel, { isRestricted: true }, `${link} openInBrowser`],
  [
    'a channel while failed messages are sent again',
    channel,
    { isResending: true },
    `${link} openInBrowser settings webhooks makePrivate archive leave delete`,
  ],
  ['the user’s own group', group, {}, `${link} deleteMessages edit delete makeChannel`],
  ['somebody else’s group', { ...group, createdById: 8 }, { isRestricted: true }, `${link} leave`],
  [
    'a group that can’t be deleted',
    { ...group, canDeleteForEveryone: false, deleteRestriction: held },
    { hasOwnMessage: false },
    `${link} edit refusal makeChannel`,
  ],
  [
    'the user’s chat with themselves, with a message to confirm',
    { isGroupChat: false, isChannel: false, convSubType: null, isNoteToSelf: true, hasImportantMessages: true },
    { hasOwnMessage: false },
    'markRead',
  ],
])('offers the possible actions in %s', (_what, chat, person, offer) => {
  // The strings must match exactly, so an unexpected entry or a changed property order fails as
  // well as a missing entry.
  expect(offered(chat, person)).toBe(offer);
});
