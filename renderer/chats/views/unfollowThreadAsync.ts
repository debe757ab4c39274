/*
 * Unfollows a thread and brings the store in line with the server's answer. The thread is marked
 * as being unfollowed before the request, and `unfollowFinished` reports the end, whether it
 * succeeded or failed. After a success, the thread list changes first, then the threads state and
 * the thread's line in its conversation, and the badge is refreshed last.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { failureWords } from '../../server/chatAdapters/failures';
import type { ThreadCard } from '../../server/chatAdapters/records';
import { chatService } from '../../server/chatService/chatService';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { threadsActions } from '../../threads/threadsSlice';
import { updateThreadLine } from '../../threads/updateThreadLine';
import { findChatByRoomId } from '../store/findChatByRoomId';
import { chatViewsActions as actions } from './chatViewsSlice';
import { changeLists } from './shared/listChanges';
import { refreshThreadsBadge } from './viewBadges';

export const unfollowThreadAsync =
  ({ rootServerId, roomId, replyCount, lastReplyAt, repliers }: ThreadCard): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().chatViews.threads.unfollowing.includes(rootServerId)) return;
    // Taken before the request, so that an answer or a failure arriving after the session ended
    // leaves the store alone.
    const stillSignedIn = whileSignedIn(getState);
    dispatch(actions.unfollowStarted(rootServerId));
    try {
      const response = await repeatUntilKnown({
        tag: '[chatViews/unfollow]',
        send: () => chatService.unfollowThread(getState().auth.sessionId, roomId, rootServerId),
      });
      if (!stillSignedIn()) return;
      // Anything but an explicit `true` counts as unfollowed, including an empty response.
      const following = response?.following === true;
      dispatch(changeLists(actions.unfollowFinished({ rootServerId, unfollowed: !following })));
      dispatch(threadsActions.followChanged({ rootServerId, following }));
      const chatId = findChatByRoomId(getState(), roomId)?.id;
      const known = { replyCount, lastReplyAt, repliers };
      // The order of the spreads matters: the card's values only fill gaps. A line that already
      // has 6 replies keeps them when the card says 4, and `following` overrides both.
      if (chatId) dispatch(updateThreadLine(chatId, rootServerId, (line) => ({ ...known, ...line, following })));
      await dispatch(refreshThreadsBadge());
    } catch (failure) {
      log.warn('[chatViews/unfollow]', failure);
      if (!stillSignedIn()) return;
      const error = failureWords(failure);
      dispatch(actions.unfollowFinished({ rootServerId, unfollowed: false, error }));
    }
  };
