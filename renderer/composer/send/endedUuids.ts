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
 * Returns the `clientUuid` of each message from the server that a Redux action contains. These messages have arrived,
 * even if the response to sending them was lost.
 */
function confirmedUuids(action: Action): string[] {
  if (action.type.startsWith('threads/')) {
    const { reply, replies = [] } = (action as ThreadAction).payload ?? {};
    return uuidsOf(reply ? [reply, ...replies] : replies);
  }
  if (action.type !== messagePanelActionTypes.MESSAGE_PANEL_ADD_MESSAGES) return [];
  const { messages } = action as Action & { messages: Readonly<Record<string, Message>> };
  return uuidsOf(Object.values(messages));
}

/**
 * Returns the `clientUuid` of each message that is no longer pending after a Redux action, for example because the
 * server has confirmed it.
 */
export function endedUuids(action: Action): string[] {
  const isNamed =
    action.type === sendBarActionTypes.TARNIS_MARK_SEND_SENT ||
    action.type === sendBarActionTypes.TARNIS_REMOVE_PENDING_SEND;
  return isNamed ? [(action as Action & { clientUuid: string }).clientUuid] : confirmedUuids(action);
}
