import { selectCurrentUserId } from '../auth/authSelectors';
import { sendWritten } from '../composer/send/sendWritten';
import type { AppThunk } from '../foundation/store/store';
import { saveReplyDraft, setReplyFiles } from './replyDrafts';
import { replyDraftKey, selectReplyBox } from './threadsSelectors';
import { type ThreadPanel, threadsActions } from './threadsSlice';

interface Reply {
  /** The reply with mentions as markup. For a GIF, its URL. */
  text: string;
  awaitedMention?: string;
  /** True for a GIF. A GIF is sent on its own, and the text in the reply box stays there. */
  isGif?: boolean;
}

/** Sends the reply and empties the reply box immediately. */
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
    // `sendWritten` stores the reply until the server has received it, so the draft can be deleted now.
    if (!isGif) {
      if (files.length > 0) dispatch(setReplyFiles(draftKey, []));
      dispatch(saveReplyDraft(draftKey, ''));
    }
    return sending;
  };
