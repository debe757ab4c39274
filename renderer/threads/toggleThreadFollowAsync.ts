/*
 * Switches following on or off for the open thread. The thunk takes a snapshot of the panel, sends
 * the request, then writes the result both to the panel and to the thread line in the
 * conversation, and announces it. The busy flag in the panel spans the request and blocks a second
 * toggle.
 */
import { noticeActions } from '../foundation/dialogs/noticeActions';
import { log } from '../foundation/log/log';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { announce } from '../realtime/featureHooks';
import { failureWords } from '../server/chatAdapters/failures';
import { chatService } from '../server/chatService/chatService';
import { repeatUntilKnown } from '../server/lostResponses/sendUntilKnown';
import { selectThreadPanel } from './threadsSelectors';
import { threadsActions } from './threadsSlice';
import { emptyThreadLine, updateThreadLine } from './updateThreadLine';

export const toggleThreadFollowAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const panel = selectThreadPanel(getState());
  // Does nothing until the first message of the thread has been loaded.
  if (!panel?.root || panel.followBusy) return;
  const { chatId, roomId, rootServerId, replyCount } = panel;
  const stillSignedIn = whileSignedIn(getState);
  dispatch(threadsActions.followBusyChanged({ rootServerId, followBusy: true }));
  try {
    const change = panel.following ? chatService.unfollowThread : chatService.followThread;
    const response = await repeatUntilKnown({
      tag: '[threads/follow]',
      send: () => change(getState().auth.sessionId, roomId, rootServerId),
    });
    if (!stillSignedIn()) return;
    // Without a value in the response, the snapshot is inverted: false before the request gives
    // true.
    const following = response?.following ?? !panel.following;
    dispatch(threadsActions.followChanged({ rootServerId, following }));
    dispatch(
      updateThreadLine(chatId, rootServerId, (line) => ({
        ...(line ?? { ...emptyThreadLine, replyCount }),
        following,
      })),
    );
    void dispatch(announce('threadFollowed', { roomId, rootId: rootServerId, following }));
  } catch (failure) {
    log.warn('[threads/follow]', failure);
    if (!stillSignedIn()) return;
    const message = failureWords(failure);
    dispatch(noticeActions.dialogue({ title: translator.__('error_word'), message }));
  }
  // Runs after success and failure alike. The reducer ignores it if another thread has been opened
  // meanwhile, because the root ID must match.
  dispatch(threadsActions.followBusyChanged({ rootServerId, followBusy: false }));
};
