/*
 * Builds what stands below a message bubble: an escalation note, the AI's proposals and citations,
 * thumbs for an AI answer, reaction chips and a thread summary. Each part has its own condition
 * and reads the rest of its state from the store, so a row without that part doesn't subscribe to
 * it. Clicks become dispatched actions, and the new state comes back through the message or the
 * selectors.
 */
import { useDispatch, useSelector } from 'react-redux';
import { cancelAskAiActionAsync, confirmAskAiActionAsync } from '../../askAi/resolveAskAiActionAsync';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { reactionsModalActions } from '../../modals/reactionsModal';
import type { AiAffordances as Affordances, Citation, Message } from '../../server/chatAdapters/records';
import { canPostInChat, isChannelChat } from '../../server/chatAdapters/roomKinds';
import { openChatTargetAsync } from '../links/openChatLinks';
import { messageServerIds } from '../menu/messageDrafts';
import { canHaveReactions } from '../menu/messageMenuFlags';
import { openThreadOf, react } from '../menu/messageRowActions';
import { ReactionChips } from '../reactions/ReactionChips';
import {
  feedbackOffer,
  feedbackReactionChanges,
  feedbackVote,
  ownFeedbackReactions,
  type Vote,
} from './answerFeedback';
import { EscalationNoteContainer } from './EscalationNoteContainer';
import { type MessageActionContext, messageActionContext, selectOpenChat } from './messageActionContext';
import { isRealMessage } from './messageRowValues';
import { AiAffordances } from './parts/AiAffordances';
import { AnswerVote } from './parts/AnswerVote';
import { ThreadSummaryLine } from './parts/ThreadSummaryLine';

interface FooterProps {
  msg: Message;
  isOwn: boolean;
}

function AffordancesOf({ msg, affordances }: { msg: Message; affordances: Affordances }) {
  const dispatch = useDispatch<AppDispatch>();
  const userId = useSelector((state: RootState) => Number(state.auth.currentUserId));
  const requestId = affordances.actionRequest?.id ?? '';
  const isResolving = useSelector(({ askAi }: RootState) => askAi.resolvingActionIds[requestId] === true);
  // Takes the action creator first and returns the handler for a button, so confirming and
  // cancelling send the same two ids.
  const resolve = (settle: typeof confirmAskAiActionAsync) => (actionRequestId: string) =>
    dispatch(settle({ actionRequestId, messageId: msg.id }));
  return (
    <AiAffordances
      affordances={affordances}
      currentUserId={userId}
      resolving={isResolving}
      onConfirm={resolve(confirmAskAiActionAsync)}
      onCancel={resolve(cancelAskAiActionAsync)}
      onCitationClick={(citation: Citation) => dispatch(openChatTargetAsync(citation))}
    />
  );
}

/**
 * Passes the user's own thumbs along with the chat's rules, because a thumb already given stays on
 * offer even where the user can't post. Without a reactionsConfig the list of quick reactions is
 * empty, so a new thumb then needs ReactionsAcceptAnyEmoji.
 */
function offerOf({ msg, chat, conf, userId }: MessageActionContext): Record<Vote, boolean> {
  return feedbackOffer({
    keys: ownFeedbackReactions(msg.reactions, userId),
    canAdd: canPostInChat(chat),
    quickReactions: (conf.reactionsConfig ?? []).map(({ key }) => key),
    acceptAnyEmoji: conf.ReactionsAcceptAnyEmoji === true,
  });
}

/** Shows thumbs up and down below an answer of the AI, unless the AI asks the user for a decision. */
function VoteOnAnswer({ msg }: { msg: Message }) {
  const dispatch = useDispatch<AppDispatch>();
  // Selects each thumb as its own boolean. offerOf builds a new object on every call, so selecting
  // that object would render this component again after every store change.
  const up = useSelector((state: RootState) => offerOf(messageActionContext(state, msg)).up);
  const down = useSelector((state: RootState) => offerOf(messageActionContext(state, msg)).down);
  const canReact = useSelector((state: RootState) => canHaveReactions(messageActionContext(state, msg)));
  const userId = useSelector((state: RootState) => state.auth.currentUserId);
  if (!canReact) return null;
  const own = ownFeedbackReactions(msg.reactions, userId);
  const vote = (choice: Vote) => {
    // The order matters when the vote changes: with '👍🏽' given, a click on thumbs down first
    // removes '👍🏽', skin tone included, and then adds '👎'. A click on the given thumb yields just
    // the removal.
    for (const { emoji, action } of feedbackReactionChanges(own, choice)) dispatch(react(msg, emoji, action));
  };
  return <AnswerVote vote={feedbackVote(own)} offer={{ up, down }} onVote={vote} />;
}

function ThreadLine({ msg, isOwn }: FooterProps) {
  const dispatch = useDispatch<AppDispatch>();
  const isInChannel = useSelector((state: RootState) => isChannelChat(selectOpenChat(state)));
  // Outside a channel nothing is shown, even if the message has replies.
  if (!isInChannel || !msg.thread) return null;
  return (
    <ThreadSummaryLine
      summary={msg.thread}
      align={isOwn ? 'end' : 'start'}
      onOpen={() => dispatch(openThreadOf(msg))}
    />
  );
}

/** True when something may be shown below the bubble, for example reactions. */
export const hasFooter = ({ reactions, thread, aiAffordances, isAiAuthor, escalation }: Message): boolean =>
  Boolean(reactions.length > 0 || thread || aiAffordances || isAiAuthor || escalation);

/**
 * MessageRow mounts this only if hasFooter is true, so a new part needs a condition there as well.
 * That test is broader than the ones here: a thread with a replyCount of 0 passes it, but gets no
 * summary line.
 */
export function MessageFooter({ msg, isOwn }: FooterProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { escalation, aiAffordances, reactions, chatId, thread } = msg;
  // Takes the teamId from the message itself, so the footer needn't subscribe to the open chat.
  // Only the escalation note depends on this address.
  const address = messageServerIds({ msg, chat: { teamId: msg.teamId } });
  // An answer with an actionRequest gets no thumbs, whatever the status of that request is.
  const isAnswer = msg.isAiAuthor && isRealMessage(msg) && !aiAffordances?.actionRequest;
  const showReactors = (tab: string) => dispatch(reactionsModalActions.opened({ messageId: msg.id, tab }));
  return (
    <>
      {isOwn && escalation && address && chatId && (
        <EscalationNoteContainer note={escalation} chatId={chatId} address={address} />
      )}
      {aiAffordances && <AffordancesOf msg={msg} affordances={aiAffordances} />}
      {isAnswer && <VoteOnAnswer msg={msg} />}
      {reactions.length > 0 && <ReactionChips reactions={reactions} onReactionClick={showReactors} />}
      {thread && thread.replyCount > 0 && <ThreadLine msg={msg} isOwn={isOwn} />}
    </>
  );
}
