/*
 * Offers to post a finished answer about a chat into that chat, or to use it as a reply there. The
 * exported component drops messages that have no chat verb or turn, or are still partial, so the
 * inner one can call its hooks without null checks. The inner one reads from the store what is
 * currently allowed, and sends the clicks of both buttons through one runner, which dispatches the
 * matching thunk.
 */
import { useState } from 'react';
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import { useRoomName } from '../../chats/store/chatDisplayName';
import { findChatByRoomId } from '../../chats/store/findChatByRoomId';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import type { AskAiChatVerb, AskAiMessageRecord } from '../records/askAiRecords';
import { AskAiVerbAnswerButtons } from './AskAiVerbAnswerButtons';
import { answerVerbOffer } from './answerVerbOffer';
import { postAnswerToChatAsync } from './postAnswerToChatAsync';
import { useAnswerAsReplyAsync as answerAsReply } from './useAnswerAsReplyAsync';

interface VerbActionsProps {
  chatVerb: AskAiChatVerb;
  turnId: string;
  text: string;
}

function VerbActions({ chatVerb, turnId, text }: VerbActionsProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The offer can be a new object on each call, so it is compared field by field. Otherwise
  // unrelated store changes would render the buttons again.
  const offer = useSelector((state: RootState) => answerVerbOffer(state, chatVerb), shallowEqual);
  const [running, setRunning] = useState<'post' | 'reply' | null>(null);
  const { roomId, threadRootId, posted = false } = chatVerb;
  const chatName = useRoomName(roomId);
  const isChatOpen = useSelector(
    (state: RootState) => findChatByRoomId(state, roomId)?.id === state.navigation.selectedChatId,
  );
  const run = async (kind: 'post' | 'reply', work: AppThunk<Promise<void>>) => {
    // One action at a time for both buttons: a click on the other button is ignored, although only
    // the running one is disabled.
    if (running) return;
    setRunning(kind);
    await dispatch(work);
    setRunning(null);
  };
  return (
    <AskAiVerbAnswerButtons
      {...offer}
      otherChat={isChatOpen ? '' : chatName}
      posted={posted}
      posting={running === 'post'}
      onPost={() => run('post', postAnswerToChatAsync({ turnId, roomId, inThread: offer.inThread }))}
      canUseAsReply={offer.canUseAsReply && text.trim() !== ''}
      using={running === 'reply'}
      onUseAsReply={() => run('reply', answerAsReply(roomId, offer.inThread ? threadRootId : null, text))}
    />
  );
}

/** Buttons below an answer about a chat, to post the answer in this chat or use it as a reply. */
export function AskAiChatVerbActions({ message }: { message: AskAiMessageRecord }) {
  const { chatVerb, turnId, partial, content } = message;
  if (!chatVerb || !turnId || partial) return null;
  return <VerbActions chatVerb={chatVerb} turnId={turnId} text={content} />;
}
