import type { Action } from '@reduxjs/toolkit';
import { messagePanelActionTypes } from '../../conversation/store/messagePanelActionTypes';
import type { Message } from '../../server/chatAdapters/records';
import { sendBarActionTypes } from './sendBarActionTypes';

type Known = Pick<Message, 'serverId'> & { clientUuid?: string | null };

interface ThreadAction extends Action {
  payload?: { reply?: Known; replies?: readonly Known[] };
}

const uuidsOf = (messages: readonly Known[]) =>
  messages.flatMap(({ serverId, clientUuid }) => (serverId && clientUuid) || []);

/**
 * Which messages sent from here the server turns out to have. Most are confirmed by name; one whose answer was lost may
 * also come with the history of its chat.
 */
function confirmedUuids(action: Action): string[] {
  // Replies that were pushed, found or read with their thread.
  if (action.type.startsWith('threads/')) {
    const { reply, replies = [] } = (action as ThreadAction).payload ?? {};
    return uuidsOf(reply ? [reply, ...replies] : replies);
  }
  if (action.type !== messagePanelActionTypes.MESSAGE_PANEL_ADD_MESSAGES) return [];
  const { messages } = action as Action & { messages: Readonly<Record<string, Message>> };
  return uuidsOf(Object.values(messages));
}

/** Which messages an action takes out of the lists of unsent ones: the server has them, or nobody wants them any more. */
export function endedUuids(action: Action): string[] {
  const isNamed =
    action.type === sendBarActionTypes.TARNIS_MARK_SEND_SENT ||
    action.type === sendBarActionTypes.TARNIS_REMOVE_PENDING_SEND;
  return isNamed ? [(action as Action & { clientUuid: string }).clientUuid] : confirmedUuids(action);
}
