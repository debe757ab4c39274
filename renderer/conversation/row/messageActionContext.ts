import { selectNotepadAvailable } from '../../aiNotepad/selectors/selectNotepadAvailable';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { selectCanSaveToDrive } from '../../drive/state/driveSelectors';
import type { Conf } from '../../foundation/config/Conf';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import type { RootState } from '../../foundation/store/store';
import { selectAskAiDockAvailable } from '../../navigation/askAiDockSelectors';
import { selectRecorderCanSendToChat } from '../../recorder/recorderSelectors';
import type { Chat, Message, Person } from '../../server/chatAdapters/records';
import { selectCanCreateTasks } from '../../tasks/taskSelectors';
import { type Sender, senderRecord } from './parts/senderRecord';
import { quotedMessageIds } from './quotedMessageIds';

/**
 * The data that decides which actions a message offers. It is collected only where needed, for example for a menu,
 * because this takes time.
 */
export interface MessageActionContext {
  msg: Message;
  chat: Partial<Chat>;
  conf: Partial<Conf>;
  domain: string;
  sessionId: string | null;
  userId: number | string;
  person: Partial<Person>;
  author: Sender;
  /** True when another loaded message replies to this one. */
  isThreadParent: boolean;
  /** Percent downloaded, keyed by file ID. */
  downloads: Record<string, number>;
  /** True when the company uses tasks and the user may create them. */
  canCreateTasks: boolean;
  hasNotepad: boolean;
  askAiBesideChat: boolean;
  /** True when Ask AI can summarise conversations. */
  hasSummaries: boolean;
  /** True when the user can send recordings to chats. Always false in a browser tab. */
  clipReplyAllowed: boolean;
  driveAllowed: boolean;
}

export const selectOpenChat = ({ chats, navigation }: RootState): Chat | undefined =>
  chats.byId.get(navigation.selectedChatId);

export function messageActionContext(state: RootState, msg: Message): MessageActionContext {
  const { auth, peopleData, fileDownloads } = state;
  const userId = selectCurrentUserId(state);
  const chat = selectOpenChat(state);
  return {
    msg,
    chat: chat ?? {},
    conf: auth.conf,
    domain: auth.domain,
    sessionId: auth.sessionId,
    userId,
    person: peopleData.peopleById.get(userId) ?? {},
    author: senderRecord(peopleData.peopleById, msg),
    isThreadParent: chat !== undefined && quotedMessageIds(state, chat).has(Number(msg.serverId)),
    downloads: fileDownloads.byMessage[msg.id] ?? {},
    canCreateTasks: selectCanCreateTasks(state),
    hasNotepad: selectNotepadAvailable(state),
    askAiBesideChat: selectAskAiDockAvailable(state),
    hasSummaries: state.askAi.summariesEnabled,
    clipReplyAllowed: isDesktopBuild && selectRecorderCanSendToChat(state),
    driveAllowed: selectCanSaveToDrive(state.drive),
  };
}
