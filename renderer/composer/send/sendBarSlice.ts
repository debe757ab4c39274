import type { Action, Reducer } from '@reduxjs/toolkit';
import { combineReducers } from '../../foundation/store/combineReducers';
import type { Message } from '../../server/chatAdapters/records';
import { endedUuids } from './endedUuids';
import type { SendArguments } from './SendArguments';
import { sendBarActionTypes as types } from './sendBarActionTypes';

export { sendBarActionTypes } from './sendBarActionTypes';

/** A message that the server has not confirmed. */
export interface PendingSend {
  clientUuid: string;
  chatId: string;
  /** The key of the message's copy in the chat. */
  optimisticId: string;
  /** The copy itself, as it was when the message was sent. No chat shows that of a reply in a thread. */
  copy: Message;
  status: 'sending' | 'failed';
  args: SendArguments;
  error?: string;
}

type Flagged = Action & { flag: boolean };

/** A message is one or the other: whichever switch is touched last turns the other one off. */
const switchBy =
  (own: string, other: string): Reducer<boolean> =>
  (isOn = false, action) => {
    if (action.type === own) return (action as Flagged).flag;
    return action.type === other ? false : isOn;
  };

function localMessageBody(body = '', action: Action): string {
  if (action.type === types.SET_MESSAGE_BODY) return (action as Action & { msg: string }).msg;
  return action.type === types.CLEAR_MESSAGE_BODY ? '' : body;
}

export type PendingSends = Readonly<Record<string, PendingSend>>;

function withoutSends(sends: PendingSends, uuids: readonly string[]): PendingSends {
  if (!uuids.some((uuid) => Object.hasOwn(sends, uuid))) return sends;
  return Object.fromEntries(Object.entries(sends).filter(([uuid]) => !uuids.includes(uuid)));
}

function pendingSends(sends: PendingSends = {}, action: Action): PendingSends {
  const { clientUuid, error } = action as Action & Pick<PendingSend, 'clientUuid' | 'error'>;
  switch (action.type) {
    case types.TARNIS_TRACK_PENDING_SEND: {
      const { chatId, optimisticId, args, copy } = action as Action & PendingSend;
      return { ...sends, [clientUuid]: { clientUuid, chatId, optimisticId, args, copy, status: 'sending' } };
    }
    case types.TARNIS_MARK_SEND_FAILED: {
      const send = sends[clientUuid];
      return send ? { ...sends, [clientUuid]: { ...send, status: 'failed', error } } : sends;
    }
    default:
      // Most of the time nothing is on its way, while every message that comes passes here.
      return Object.keys(sends).length > 0 ? withoutSends(sends, endedUuids(action)) : sends;
  }
}

/** What carries a message from the composer to the server. */
export const sendBarReducer = combineReducers({
  /** The draft of the selected chat, as it is being typed. */
  localMessageBody,
  isImportantMsg: switchBy(types.TOGGLE_IS_IMP_MSG, types.TOGGLE_IS_READ_RECEIPT),
  isReadReceipt: switchBy(types.TOGGLE_IS_READ_RECEIPT, types.TOGGLE_IS_IMP_MSG),
  pendingSends,
});
