/*
 * Lays out the header of the open conversation, with the chat's head on one side and its buttons
 * on the other. Search, shared files, Ask AI and the menu need a room on the server, so they
 * appear only when the chat has a `teamId`. The button for a muted chat doesn't depend on that.
 * What the buttons do comes from `operations`, so this component holds no state.
 */
import { isChatMuted } from '../../../chats/store/unreadRules';
import { WaitingApprovalsNavItem } from '../../../people/approvals/WaitingApprovalsNavItem';
import { OnShiftNavItem } from '../../../people/onShift/OnShiftNavItem';
import type { ShownPerson } from '../../../people/rows/UserRow';
import type { Team } from '../../../people/teams/teamDataSlice';
import type { Chat, PersonStatus } from '../../../server/chatAdapters/records';
import { ChatHead } from './ChatHead';
import styles from './ChatHeader.module.css';
import { ConversationMenu } from './ConversationMenu';
import type { ChatHeaderOperations } from './chatHeaderOperations';
import { AskAiDockHeaderButton, MutedHeaderButton, SearchHeaderButton, SharedFilesHeaderButton } from './headerButtons';

interface ChatHeaderProps {
  chat: Chat;
  teamObj: Team | undefined;
  userObj: ShownPerson | null;
  /** True when the person's profile can be opened. */
  isPersonKnown: boolean;
  peerStatus: PersonStatus | null;
  isPresenceLive: boolean;
  hidePresence: boolean;
  operations: ChatHeaderOperations;
}

/**
 * `isPersonKnown` and `operations` are taken out here because `ChatHead` doesn't accept them. The
 * rest is passed on unchanged.
 */
export function ChatHeader({ isPersonKnown, operations, ...head }: ChatHeaderProps) {
  const { chat } = head;
  // A handler is passed only when its action is possible. Without one, a channel shows its member
  // count as plain text.
  const canOpenMembers = chat.isGroupChat && chat.canSeeMembers;
  return (
    <header className={`navbar panel-navbar ${styles.header}`}>
      <ChatHead
        {...head}
        onOpenPerson={isPersonKnown ? operations.openPerson : undefined}
        onOpenMembers={canOpenMembers ? operations.openMembers : undefined}
      />
      <div className={`navbar-btns ${styles.buttons}`}>
        <OnShiftNavItem chat={chat} />
        <WaitingApprovalsNavItem chat={chat} />
        {isChatMuted(chat) && (
          <MutedHeaderButton muteEndTime={chat.muteEndTime} onUnmute={operations.handleUnmuteTeam} />
        )}
        {chat.teamId && (
          <>
            <span className={styles.roomy}>
              <SearchHeaderButton onSearch={operations.search} />
              <SharedFilesHeaderButton onOpenFiles={operations.openFiles} />
            </span>
            <AskAiDockHeaderButton />
            <ConversationMenu operations={operations} />
          </>
        )}
      </div>
    </header>
  );
}
