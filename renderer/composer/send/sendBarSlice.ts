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
  /** ID of the message's local copy in the chat. */
  optimisticId: string;
  /** The local copy, which is shown until the server has confirmed the message. */
  copy: Message;
  status: 'sending' | 'failed';
  args: SendArguments;
  error?: string;
}

type Flagged = Action & { flag: boolean };

/** Each switch turns the other one off, because a message can't be both important and have a read receipt. */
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
      // This runs for every Redux action, so it must be fast when there are no unsent messages.
      return Object.keys(sends).length > 0 ? withoutSends(sends, endedUuids(action)) : sends;
  }
}

export const sendBarReducer = combineReducers({
  /** The text of the open composer, as it was when the user last paused typing. */
  localMessageBody,
  isImportantMsg: switchBy(types.TOGGLE_IS_IMP_MSG, types.TOGGLE_IS_READ_RECEIPT),
  isReadReceipt: switchBy(types.TOGGLE_IS_READ_RECEIPT, types.TOGGLE_IS_IMP_MSG),
  pendingSends,
});
