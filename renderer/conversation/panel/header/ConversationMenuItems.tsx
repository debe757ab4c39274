/*
 * Builds the entries of a conversation's menu. Facts about the user and the room's team record are
 * read from the store and handed with the chat to `conversationMenuOffer`, which decides what may
 * be shown. The JSX then turns flags and non-null parts of that offer into entries, and a click
 * runs one of the `operations`. Pinning, copying the history and refreshing don't depend on the
 * offer. The group and channel parts come last, each drawn by its own helper and left out when its
 * part is null.
 */
import { Archive, Globe, Lock, LogOut, Plug } from 'lucide-react';
import { shallowEqual, useSelector } from 'react-redux';
import { AskAiChatVerbMenuItems } from '../../../askAi/chat/AskAiChatVerbMenuItems';
import { AskAiProactiveMenuItem } from '../../../askAi/chat/AskAiProactiveMenuItem';
import { selectCurrentUserId } from '../../../auth/authSelectors';
import { selectCanCreateChannels } from '../../../channels/channelsSelectors';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import type { RootState } from '../../../foundation/store/store';
import { selectIsRestricted } from '../../../people/selectIsRestricted';
import type { Chat } from '../../../server/chatAdapters/records';
import { AutoTranslateToggle } from '../../list/notices/AutoTranslateToggle';
import type { ChatHeaderOperations } from './chatHeaderOperations';
import { type ChannelOffer, conversationMenuOffer, type GroupOffer, type MenuPerson } from './conversationMenuOffer';
import { DeleteForEveryoneRefusal } from './DeleteForEveryoneRefusal';
import { hasOwnDeletableMessage } from './hasOwnDeletableMessage';
import {
  ConversationSettingsMenuItem,
  CopyChatLinkMenuItem,
  CopyHistoryMenuItem,
  DeleteChatMenuItem,
  DeleteMessagesMenuItem,
  EditChatMenuItem,
  IconMenuItem,
  LeaveChatMenuItem,
  MarkReadMenuItem,
  OpenInBrowserMenuItem,
  PinChatMenuItem,
  RefreshChatMenuItem,
  UnpinChatMenuItem,
} from './menuItems';
import { RoomGroupMenuContainer } from './RoomGroupMenuContainer';
import { RoomNotificationsMenu } from './RoomNotificationsMenu';

interface ConversationMenuItemsProps {
  /**
   * Decides only what is shown. The operations don't receive this chat but look up the selected
   * one themselves, so the menu has to be rendered for the selected chat.
   */
  chat: Chat;
  operations: ChatHeaderOperations;
}

/**
 * Leaves out `offer.edit`, because the parent draws that entry further up, with a divider of its
 * own.
 */
function GroupItems({ offer, operations }: { offer: GroupOffer; operations: ChatHeaderOperations }) {
  // The divider's condition lists each entry below it, so a group that offers none of them ends
  // without a stray line. An entry added here must be added to that condition too.
  return (
    <>
      {(offer.delete || offer.refusal || offer.leave || offer.makeChannel) && <DropdownDivider />}
      {offer.delete && <DeleteChatMenuItem onClick={operations.deleteGroup} />}
      {offer.refusal && <DeleteForEveryoneRefusal {...offer.refusal} onOpenLegalHolds={operations.openLegalHolds} />}
      {offer.leave && <LeaveChatMenuItem onClick={operations.leaveGroup} />}
      {offer.makeChannel && (
        <IconMenuItem
          icon={Lock}
          labelKey="chat_make_private_channel_ellipsis"
          onClick={operations.makePrivateChannel}
        />
      )}
    </>
  );
}

function ChannelItems({ offer, operations }: { offer: ChannelOffer; operations: ChatHeaderOperations }) {
  // This operation needs the kind of change as its argument. The arrow functions below supply it,
  // whereas the other operations are passed on directly.
  const { changeChannel } = operations;
  // True when the first block has at least one entry, and so decides on its divider. Leaving and
  // deleting form a second block with a separate check. For a restricted user all flags are false
  // and `refusal` is null, so neither divider appears.
  const isManaged = offer.settings || offer.webhooks || offer.makePrivate || offer.makePublic || offer.archive;
  return (
    <>
      {isManaged && <DropdownDivider />}
      {offer.settings && <ConversationSettingsMenuItem onClick={operations.editChannel} />}
      {offer.webhooks && <IconMenuItem icon={Plug} labelKey="chat_webhooks_menu" onClick={operations.openWebhooks} />}
      {offer.makePrivate && (
        <IconMenuItem icon={Lock} labelKey="chat_make_private" onClick={() => changeChannel('make_private')} />
      )}
      {offer.makePublic && (
        <IconMenuItem icon={Globe} labelKey="chat_make_public_ellipsis" onClick={() => changeChannel('make_public')} />
      )}
      {offer.archive && (
        <IconMenuItem icon={Archive} labelKey="chat_archive_channel" onClick={() => changeChannel('archive')} />
      )}
      {(offer.leave || offer.delete || offer.refusal) && <DropdownDivider />}
      {offer.leave && (
        <IconMenuItem icon={LogOut} labelKey="chat_leave_channel" onClick={() => changeChannel('leave')} />
      )}
      {offer.delete && <DeleteChatMenuItem onClick={() => changeChannel('delete')} />}
      {offer.refusal && <DeleteForEveryoneRefusal {...offer.refusal} onOpenLegalHolds={operations.openLegalHolds} />}
    </>
  );
}

/**
 * Returns what the menu needs to know about the user. Use this only while the menu is open, because it searches all
 * loaded messages of the chat.
 */
function useMenuPerson({ messageIds }: Chat): MenuPerson {
  // The selector creates a new object each time it runs. Without `shallowEqual`, each store change
  // would therefore render the menu again. The comparison works because the fields are plain
  // numbers, strings and booleans; a nested object or array built here would defeat it.
  return useSelector((state: RootState) => {
    const id = selectCurrentUserId(state);
    return {
      id,
      isRestricted: selectIsRestricted(state),
      canCreateChannels: selectCanCreateChannels(state),
      hasOwnMessage: hasOwnDeletableMessage(messageIds, state.messages.byId, id),
      isResending: state.failedMessages.isResendingMsgs,
    };
  }, shallowEqual);
}

export function ConversationMenuItems({ chat, operations }: ConversationMenuItemsProps) {
  const person = useMenuPerson(chat);
  // Undefined when the store has no record of the room. The offer then falls back to the chat's
  // own `convSubType` and `createdById`.
  const team = useSelector((state: RootState) => state.teamData.teamById.get(chat.teamId));
  // Calculated again in each render, so entries can come and go while the menu is open. Deleting
  // messages, for example, disappears as soon as failed messages are being sent again.
  const offer = conversationMenuOffer(chat, team, person);
  // `RoomGroupMenuContainer` has no condition here because it decides by itself whether to render.
  return (
    <>
      {offer.withOthers && <RoomNotificationsMenu chat={chat} />}
      {offer.withOthers && <AutoTranslateToggle roomId={chat.teamId} onToggle={operations.translateMessages} />}
      <AskAiChatVerbMenuItems chat={chat} />
      <AskAiProactiveMenuItem chat={chat} />
      {chat.isPinned ? (
        <UnpinChatMenuItem onClick={operations.togglePin} />
      ) : (
        <PinChatMenuItem onClick={operations.togglePin} />
      )}
      <RoomGroupMenuContainer chat={chat} />
      {offer.group?.edit && (
        <>
          <DropdownDivider />
          <EditChatMenuItem onClick={operations.editGroup} />
        </>
      )}
      {offer.copyLink && <CopyChatLinkMenuItem onClick={operations.onCopyChatLink} />}
      {offer.openInBrowser && (
        <OpenInBrowserMenuItem isGroupChat={chat.isGroupChat} onClick={operations.handleOpenChatInBrowser} />
      )}
      {(offer.copyLink || offer.openInBrowser) && <DropdownDivider />}
      <CopyHistoryMenuItem onClick={operations.copyHistory} />
      <RefreshChatMenuItem onClick={operations.refresh} />
      {offer.markRead && <MarkReadMenuItem onClick={operations.markConvAsRead} />}
      {offer.deleteMessages && (
        <>
          <DropdownDivider />
          <DeleteMessagesMenuItem onClick={operations.handleDeleteMsgsUI} />
        </>
      )}
      {offer.group && <GroupItems offer={offer.group} operations={operations} />}
      {offer.channel && <ChannelItems offer={offer.channel} operations={operations} />}
    </>
  );
}
