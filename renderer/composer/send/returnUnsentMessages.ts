import type { AppThunk } from '../../foundation/store/store';
import { sendsOf } from './reconcileQueuedSends';
import { returnForResend } from './returnToComposer';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/**
 * Puts all unsent and failed messages of a chat and its threads back into their composers, and stops sending them. GIFs
 * are discarded.
 */
export const returnUnsentMessages =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const sends = sendsOf(getState(), chatId).filter(({ args }) => args.msgSubType !== 'GIF');
    const isReply = ({ args }: (typeof sends)[number]) => Boolean(args.threadRootId);
    // To keep the order, the newest chat message is put back first, because each one is inserted at the beginning.
    // Thread replies are appended.
    const written = sends.filter((send) => !isReply(send)).toReversed();
    for (const { args, clientUuid } of [...sends.filter(isReply), ...written])
      dispatch(returnForResend(args, clientUuid));
    for (const { clientUuid } of sendsOf(getState(), chatId)) {
      dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid });
    }
  };
