import { selectCurrentUserId } from '../auth/authSelectors';
import { sendWritten } from '../composer/send/sendWritten';
import type { AppThunk } from '../foundation/store/store';
import { saveReplyDraft, setReplyFiles } from './replyDrafts';
import { replyDraftKey, selectReplyBox } from './threadsSelectors';
import { type ThreadPanel, threadsActions } from './threadsSlice';

interface Reply {
  /** With mention markup. For a GIF, its address. */
  text: string;
  awaitedMention?: string;
  /** A GIF is sent without the text in the box, which stays there. */
  isGif?: boolean;
}

/** Sends the reply and empties its box at once. Replies are sent in the same way as all other messages. */
export const sendThreadReplyAsync =
  (
    { chatId, roomId, rootServerId, alsoSend }: ThreadPanel,
    { text, awaitedMention, isGif = false }: Reply,
  ): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const draftKey = replyDraftKey({ roomId, rootServerId });
    const { files } = selectReplyBox(getState(), draftKey);
    dispatch(threadsActions.sendErrorCleared(draftKey));
    dispatch(threadsActions.alsoSendChanged(false));
    const place = { chatId, teamId: roomId, isGroupChat: true, threadRootId: rootServerId };
    const sending = dispatch(
      sendWritten({
        ...place,
        fromUserId: Number(selectCurrentUserId(getState())),
        message: text.trim(),
        awaitedMention,
        msgSubType: isGif ? 'GIF' : null,
        alsoSendToChannel: alsoSend,
        items: isGif ? [] : files,
      }),
    );
    // The reply is already saved elsewhere while it is being sent, so its draft can be deleted.
    if (!isGif) {
      if (files.length > 0) dispatch(setReplyFiles(draftKey, []));
      dispatch(saveReplyDraft(draftKey, ''));
    }
    return sending;
  };
