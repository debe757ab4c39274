/*
 * Shows what a message carries beside its text: a voice transcript, a poll, or both. For a poll,
 * it combines the open chat, the current user and the poll's busy and error state from the store
 * into what the user may do, and a click in the card goes back to the store as a vote or close
 * action.
 */
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { closePollAsync, votePollAsync } from '../../composer/polls/pollActions';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Chat, Message, Poll } from '../../server/chatAdapters/records';
import { canPostInChat } from '../../server/chatAdapters/roomKinds';
import { messageServerIds } from '../menu/messageDrafts';
import { selectOpenChat } from './messageActionContext';
import { PollCard } from './parts/PollCard';
import { VoiceTranscriptCard } from './parts/VoiceTranscriptCard';

function PollOfMessage({ msg, poll }: { msg: Message; poll: Poll }) {
  const dispatch = useDispatch<AppDispatch>();
  const userId = useSelector(selectCurrentUserId);
  const chat: Partial<Chat> = useSelector(selectOpenChat) ?? {};
  const busy = useSelector(({ composer }: RootState) => composer.pollBusy.includes(poll.id));
  const error = useSelector(({ composer }: RootState) => composer.pollErrors[poll.id] ?? null);
  // Null turns off voting and closing together, and both handlers check it again before they
  // dispatch. An archived chat gives null for every message.
  const address = chat.archived ? null : messageServerIds({ msg, chat });
  // Compares the ids as text, so 7 and '7' are the same user.
  const isAuthor = String(poll.authorId) === String(userId);
  return (
    <PollCard
      poll={poll}
      canVote={address !== null && canPostInChat(chat)}
      canClose={address !== null && (chat.canClosePolls === true || isAuthor)}
      busy={busy}
      error={error}
      onVote={(place) => address && dispatch(votePollAsync({ ...address, poll }, place))}
      onClose={() => address && dispatch(closePollAsync({ ...address, poll }))}
    />
  );
}

export function MessageExtrasBlock({ msg }: { msg: Message }) {
  const { transcript, poll } = msg;
  return (
    <>
      {transcript && <VoiceTranscriptCard transcript={transcript} />}
      {poll && <PollOfMessage msg={msg} poll={poll} />}
    </>
  );
}
