/*
 * Draws the marks below an AI reply: its provenance, and buttons to rate it. A rating has no field
 * of its own: it is derived from the user's own emoji reactions on the message. The answerFeedback
 * helpers turn those reactions into the current vote and the choices on offer, and a click is
 * turned back into reaction toggles.
 */
import { shallowEqual, useDispatch, useSelector } from 'react-redux';
import {
  feedbackOffer,
  feedbackReactionChanges,
  feedbackVote,
  ownFeedbackReactions,
} from '../conversation/row/answerFeedback';
import { AiAffordances } from '../conversation/row/parts/AiAffordances';
import { AnswerVote } from '../conversation/row/parts/AnswerVote';
import type { AppDispatch, RootState } from '../foundation/store/store';
import type { ThreadMessage } from '../server/chatAdapters/records';
import { toggleThreadReactionAsync } from './threadMessageThunks';

interface ThreadAnswerMarksProps {
  message: ThreadMessage;
  /**
   * The caller's permission alone isn't enough: the vote also needs a server ID, and is hidden
   * while the reply carries an action request.
   */
  canVote: boolean;
  canReact: boolean;
}

/** Shows whether an AI reply is a suggestion or a summary, and lets the user rate it. */
export function ThreadAnswerMarks({ message, canVote, canReact }: ThreadAnswerMarksProps) {
  const dispatch = useDispatch<AppDispatch>();
  const { serverId, reactions, aiAffordances } = message;
  // The selector builds a new object on every run, so without shallowEqual each store change would
  // render this component again.
  const { userId, quickReactions, acceptAnyEmoji } = useSelector(
    ({ auth }: RootState) => ({
      userId: auth.currentUserId,
      quickReactions: auth.conf.reactionsConfig,
      acceptAnyEmoji: auth.conf.ReactionsAcceptAnyEmoji === true,
    }),
    shallowEqual,
  );
  const own = ownFeedbackReactions(reactions, userId);
  const quick = (quickReactions ?? []).map(({ key }) => key);
  const offer = feedbackOffer({ keys: own, canAdd: canReact, quickReactions: quick, acceptAnyEmoji });
  const provenance = aiAffordances?.provenance;
  return (
    <>
      {provenance && <AiAffordances affordances={{ provenance }} />}
      {canVote && serverId && !aiAffordances?.actionRequest && (
        <AnswerVote
          vote={feedbackVote(own)}
          offer={offer}
          onVote={(vote) => {
            // A vote can require several changes. The toggles are started one after another
            // without waiting for the earlier ones to finish.
            for (const { emoji } of feedbackReactionChanges(own, vote)) {
              void dispatch(toggleThreadReactionAsync({ serverId, emoji }));
            }
          }}
        />
      )}
    </>
  );
}
