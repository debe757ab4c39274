/*
 * Chooses how the head of a conversation looks and draws it: a channel, a group or a direct chat
 * with one person. `ChatHead` picks one of three components and gives it the same props, and each
 * reads only those it needs. All three add the legal hold badge when the chat is on hold.
 */
import { TeamChatRow } from '../../../channels/TeamChatRow';
import { ProfileImageContainer } from '../../../foundation/controls/ProfileImageContainer';
import { decodeBasicEntities } from '../../../foundation/messageText/htmlEntities';
import { type ShownPerson, UserRow } from '../../../people/rows/UserRow';
import { activeCustomStatus } from '../../../people/status/statusSelectors';
import type { Team } from '../../../people/teams/teamDataSlice';
import { UserStatusIndicator } from '../../../people/UserStatusIndicator';
import type { Chat, PersonStatus } from '../../../server/chatAdapters/records';
import { isChannelChat } from '../../../server/chatAdapters/roomKinds';
import { ChannelHead } from './ChannelHead';
import styles from './ChatHead.module.css';
import { LegalHoldBadge } from './LegalHoldBadge';

interface ChatHeadProps {
  chat: Chat;
  teamObj: Team | undefined;
  /** The other person of a direct chat. */
  userObj: ShownPerson | null;
  /**
   * Only the text of an active custom status is taken from this. The status indicator gets the
   * user id instead.
   */
  peerStatus: PersonStatus | null;
  /** False while offline or without a push connection, because the online status of other users may be outdated. */
  isPresenceLive: boolean;
  hidePresence: boolean;
  onOpenPerson?: () => void;
  onOpenMembers?: () => void;
}

function Channel({ chat, teamObj, onOpenMembers }: ChatHeadProps) {
  // The chat's own name fills in while the team is missing or has an empty name. Entities are
  // decoded first, because React would show `&amp;` as it stands.
  const name = decodeBasicEntities(teamObj?.name || chat.name);
  // A default image counts as no photo, so that the channel shows its avatar with its own look
  // instead.
  const hasPhoto = Boolean(teamObj?.photo) && !teamObj?.hasDefaultImage;
  // The chat is spread first so that the props after it win, for example the team's member count
  // over the chat's.
  return (
    <ChannelHead
      {...chat}
      name={name}
      memberCount={teamObj?.memberCount ?? chat.memberCount}
      look={chat.channelLook}
      picture={hasPhoto ? <ProfileImageContainer name={name} photo={teamObj?.photo} svgSize={36} /> : undefined}
      badge={chat.onLegalHold && <LegalHoldBadge heldByOther={chat.heldByOther} />}
      onOpenMembers={onOpenMembers}
    />
  );
}

function Group({ chat, teamObj, onOpenMembers }: ChatHeadProps) {
  return (
    <TeamChatRow
      team={teamObj}
      nameSlot={chat.onLegalHold && <LegalHoldBadge heldByOther={chat.heldByOther} />}
      onShowMembers={onOpenMembers}
    />
  );
}

/**
 * A chat with oneself gets no status indicator, and neither does a chat without a `userId`.
 */
function DirectPerson({ chat, userObj, peerStatus, isPresenceLive, hidePresence, onOpenPerson }: ChatHeadProps) {
  return (
    <UserRow
      user={userObj}
      isConnectedToSocket={isPresenceLive}
      hidePresence={hidePresence}
      showLookaheadValue
      showToolTip
      showToolTipBottom
      statusPrefix={activeCustomStatus(peerStatus)?.text ?? ''}
      statusSlot={
        <>
          {!chat.isNoteToSelf && chat.userId && <UserStatusIndicator userId={chat.userId} />}
          {chat.onLegalHold && <LegalHoldBadge heldByOther={chat.heldByOther} />}
        </>
      }
      onClick={onOpenPerson}
    />
  );
}

export function ChatHead(props: ChatHeadProps) {
  const { chat } = props;
  // The channel test comes first, because a channel that also has `isGroupChat` set would
  // otherwise be drawn as a group.
  const Head = isChannelChat(chat) ? Channel : chat.isGroupChat ? Group : DirectPerson;
  return (
    <div className={styles.head}>
      <Head {...props} />
    </div>
  );
}
