/*
 * Draws a forwarded message as a block with an optional note from the person who forwarded it and
 * the quoted original. Both texts are drawn by `MessageText` from copies of the outer message, in
 * which the text is replaced. The link to the original is offered only if there is a permalink,
 * although opening the room inside the app is tried first.
 */
import { useDispatch, useSelector } from 'react-redux';
import { selectSessionId } from '../../auth/authSelectors';
import { splitMentionTags } from '../../foundation/messageText/mentionMarkup';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import { openLinkExternally } from '../../links/openLink';
import type { ForwardedFrom, Message } from '../../server/chatAdapters/records';
import { openChatTargetAsync } from '../links/openChatLinks';
import { forwardSourceLabel } from './forwardSourceLabel';
import { MessageText } from './MessageText';
import type { MessageRowState } from './mapMessageRowState';
import { hasAttachment } from './messageRowValues';
import { ForwardedBlock } from './parts/ForwardedBlock';

/** Opens the original message in its room, or in the browser if the app can't open it. */
const openOriginal =
  ({ roomId, messageId, permalink }: ForwardedFrom): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // The app's own attempt always runs first. The browser is used only if that attempt reports no
    // success and a permalink exists.
    if ((await dispatch(openChatTargetAsync({ roomId, messageId }))) || !permalink) return;
    openLinkExternally(permalink, selectSessionId(getState()));
  };

interface ForwardedContentProps {
  msg: Message;
  forwarded: ForwardedFrom;
  row: MessageRowState;
}

export function ForwardedContent({ msg, forwarded, row }: ForwardedContentProps) {
  const dispatch = useDispatch<AppDispatch>();
  const sourceName = useSelector((state: RootState) => forwardSourceLabel(state, forwarded));
  const { note, author, attachmentCount, permalink } = forwarded;
  const { body: quotedText, mentionTags } = splitMentionTags(forwarded.quotedText);
  // Files and the shared record are taken out, because the note and the quote are both copies of
  // `msg` and would otherwise each carry them. `MessageBubble` draws the files separately.
  const textOnly = { ...msg, attachment: {}, attachments: [], sharedRecordTag: null };
  return (
    <ForwardedBlock
      authorName={author.name}
      sourceName={sourceName}
      note={note && <MessageText message={{ ...textOnly, message: note }} row={row} />}
      quoted={<MessageText message={{ ...textOnly, message: quotedText, mentionTags }} row={row} />}
      // If the forwarded files are shown below the text, their number isn't needed.
      attachmentCount={hasAttachment(msg) ? 0 : attachmentCount}
      onViewOriginal={permalink ? () => dispatch(openOriginal(forwarded)) : null}
    />
  );
}
