import type { AppThunk } from '../../foundation/store/store';
import { giveBack } from './giveBack';
import { sendsOf } from './reconcileQueuedSends';
import { sendBarActionTypes as types } from './sendBarActionTypes';

/** Gives back all that a chat has not sent yet, or could not send: nothing of it goes out any more. */
export const takeBackUnsent =
  (chatId: string): AppThunk =>
  (dispatch, getState) => {
    const sends = sendsOf(getState(), chatId).filter(({ args }) => args.msgSubType !== 'GIF');
    const isReply = ({ args }: (typeof sends)[number]) => Boolean(args.threadRootId);
    // A chat's box puts each before what stands there, a thread's after.
    const written = sends.filter((send) => !isReply(send)).toReversed();
    for (const { args, clientUuid } of [...sends.filter(isReply), ...written]) dispatch(giveBack(args, clientUuid));
    for (const { clientUuid } of sendsOf(getState(), chatId)) {
      dispatch({ type: types.TARNIS_REMOVE_PENDING_SEND, clientUuid });
    }
  };
