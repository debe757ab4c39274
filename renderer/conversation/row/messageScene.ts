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

/** What decides what can be done with a message. It is put together when somebody asks, not while rows are drawn. */
export interface MessageScene {
  msg: Message;
  chat: Partial<Chat>;
  conf: Partial<Conf>;
  domain: string;
  sessionId: string | null;
  userId: number | string;
  person: Partial<Person>;
  author: Sender;
  /** A loaded message of the chat answers this one. */
  isThreadParent: boolean;
  /** Files of the message that are on their way to the disk. */
  downloads: Record<string, number>;
  /** The company has tasks, and the person may make some. */
  canCreateTasks: boolean;
  /** The person has the notepad. */
  hasNotepad: boolean;
  /** The assistant answers beside the chat. */
  askAiBesideChat: boolean;
  /** It summarizes conversations. */
  hasSummaries: boolean;
  /** The company lets recordings go into chats. */
  clipReplyAllowed: boolean;
  driveAllowed: boolean;
}

export const selectOpenChat = ({ chats, navigation }: RootState): Chat | undefined =>
  chats.byId.get(navigation.selectedChatId);

export function messageScene(state: RootState, msg: Message): MessageScene {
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
