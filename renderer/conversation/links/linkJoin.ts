import { askToJoin } from '../../channels/askToJoin';
import { channelsActions } from '../../channels/channelsSlice';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import { describeFailure, failureWords } from '../../server/chatAdapters/failures';
import { addAndOpenRoom, LINKS_TAG } from './openChatLinks';

/** Joins the channel of a clicked link, and opens it at the linked message. */
export const joinLinkedChannelAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { linkJoin } = getState().channels;
  if (!linkJoin || linkJoin.submitting) return;
  const { channel, messageId, threadRootId } = linkJoin;
  const stillSignedIn = whileSignedIn(getState);
  /** False when the user has closed the join dialog during the request, or has opened it for another channel. */
  const isShown = () => getState().channels.linkJoin?.channel.id === channel.id;
  dispatch(channelsActions.linkJoinStarted());
  try {
    const response = await askToJoin(getState().auth.sessionId, channel.id);
    if (!stillSignedIn()) return;
    if (isShown()) dispatch(channelsActions.linkJoinClosed());
    const target = { roomId: channel.id, messageId, ...(threadRootId && { threadRootId }) };
    await dispatch(addAndOpenRoom(response?.room ?? channel.raw, target));
  } catch (failure) {
    if (!stillSignedIn()) return;
    log.warn(LINKS_TAG, `join failed: ${describeFailure(failure)}`);
    const words = failureWords(failure);
    if (isShown()) dispatch(channelsActions.linkJoinFailed(words));
    else showToast(words, 'error');
  }
};

export const closeLinkJoin = () => channelsActions.linkJoinClosed();
