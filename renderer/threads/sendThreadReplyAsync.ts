import { selectCurrentUserId } from '../auth/authSelectors';
import { sendWritten } from '../composer/send/sendWritten';
import type { AppThunk } from '../foundation/store/store';
import { saveReplyDraft, setReplyFiles } from './replyDrafts';
import { replyDraftKey, selectReplyBox } from './threadsSelectors';
import { type ThreadPanel, threadsActions } from './threadsSlice';

interface Reply {
  /** In mention markup; the address of a GIF. */
  text: string;
  awaitedMention?: string;
  /** A GIF leaves what is written in the box. */
  isGif?: boolean;
}

/** Sends what the person wrote below a thread, on the road of all messages. Its box is empty from then on. */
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
    // The reply that is being sent is kept elsewhere by now.
    if (!isGif) {
      if (files.length > 0) dispatch(setReplyFiles(draftKey, []));
      dispatch(saveReplyDraft(draftKey, ''));
    }
    return sending;
  };
