import { selectNotepadAvailable } from '../../aiNotepad/selectors/selectNotepadAvailable';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { selectCanSaveToDrive } from '../../drive/state/driveSelectors';
import type { Conf } from '../../foundation/config/Conf';
import type { RootState } from '../../foundation/store/store';
import { selectAskAiDockAvailable } from '../../navigation/askAiDockSelectors';
import { selectRecorderCanSendToChat } from '../../recorder/recorderSelectors';
import type { Chat, Message, Person } from '../../server/chatAdapters/records';
import { selectCanCreateTasks } from '../../tasks/taskSelectors';
import { type Sender, senderRecord } from './parts/senderRecord';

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
  /** Files of the message that are on their way to the disk. */
  downloads: Record<string, number>;
  /** The company has tasks, and the person may make some. */
  canCreateTasks: boolean;
  /** The person has the notepad. */
  hasNotepad: boolean;
  /** The assistant answers beside the chat. */
  hasAskAiDock: boolean;
  /** It summarizes conversations. */
  hasSummaries: boolean;
  /** The company lets recordings go into chats. */
  canSendClips: boolean;
  canSaveToDrive: boolean;
}

export const selectOpenChat = ({ chats, navigation }: RootState): Chat | undefined =>
  chats.byId.get(navigation.selectedChatId);

export function messageScene(state: RootState, msg: Message): MessageScene {
  const { auth, peopleData, fileDownloads } = state;
  const userId = selectCurrentUserId(state);
  return {
    msg,
    chat: selectOpenChat(state) ?? {},
    conf: auth.conf,
    domain: auth.domain,
    sessionId: auth.sessionId,
    userId,
    person: peopleData.peopleById.get(userId) ?? {},
    author: senderRecord(peopleData.peopleById, msg),
    downloads: fileDownloads.byMessage[msg.id] ?? {},
    canCreateTasks: selectCanCreateTasks(state),
    hasNotepad: selectNotepadAvailable(state),
    hasAskAiDock: selectAskAiDockAvailable(state),
    hasSummaries: state.askAi.summariesEnabled,
    canSendClips: selectRecorderCanSendToChat(state),
    canSaveToDrive: selectCanSaveToDrive(state.drive),
  };
}
