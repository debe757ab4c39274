/*
 * Draws a poll with a bar for each option, the vote counts and a footer that can close the poll.
 * An option is known by its place in the list, which is used to look up the user's own votes and
 * is handed to `onVote`. Votes and errors come in from the parent, so a click changes nothing
 * until the poll is passed in again.
 */
import { ChartBar, CircleCheck } from 'lucide-react';
import {
  pollModeLabel,
  pollMyVotesLabel,
  pollOptionPercent,
  pollVoterLabel,
  pollVotesLabel,
} from '../../../chats/wording/pollLabels';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import type { Poll } from '../../../server/chatAdapters/records';
import styles from './PollCard.module.css';

interface PollCardProps {
  poll: Poll;
  canVote: boolean;
  /**
   * Independent of `canVote`: someone who may not vote can still be able to close the poll.
   */
  canClose: boolean;
  busy: boolean;
  error: string | null;
  onVote: (place: number) => void;
  onClose: () => void;
}

function Option({ poll, place, canVote, busy, onVote }: PollCardProps & { place: number }) {
  const { text, votes } = poll.options[place] as Poll['options'][number];
  const isMine = poll.myVotes.includes(place);
  // Screen readers get one phrase, such as "Pizza, 2 votes, your vote". The visible text and
  // number are hidden from them, or they would be read twice.
  const spoken = [text, pollVotesLabel(votes), ...(isMine ? [translator.__('chat_poll_your_vote')] : [])].join(', ');
  const content = (
    <>
      <span className={`chat-poll__bar ${styles.bar}`} style={{ width: `${pollOptionPercent(poll, votes)}%` }} />
      {isMine && <Icon icon={CircleCheck} size={16} className={styles.mine} />}
      <span className={styles.text} dir="auto" aria-hidden="true">
        {text}
      </span>
      <span aria-hidden="true">{votes}</span>
      <span className={styles.spoken}>{spoken}</span>
    </>
  );
  // Without a vote to cast, the option is no button at all, but its bar and count stay visible.
  if (!canVote || poll.closed) return <div className={styles.option}>{content}</div>;
  return (
    <button type="button" className={styles.option} aria-pressed={isMine} disabled={busy} onClick={() => onVote(place)}>
      {content}
    </button>
  );
}

export function PollCard(props: PollCardProps) {
  const { poll, canClose, busy, error, onClose } = props;
  const myVotes = pollMyVotesLabel(poll);
  return (
    <div className={styles.card}>
      <div className={styles.head}>
        <Icon icon={ChartBar} size={14} />
        {pollModeLabel(poll)}
      </div>
      <fieldset className={styles.options} aria-label={translator.__('chat_poll_options')}>
        {poll.options.map((_option, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: options have no ID, and their order never changes
          <Option key={place} {...props} place={place} />
        ))}
      </fieldset>
      <div className={styles.foot}>
        {pollVoterLabel(poll)}
        {myVotes && ` · ${myVotes}`}
        {canClose && !poll.closed && (
          <>
            {' · '}
            <button type="button" className={controls.link} disabled={busy} onClick={onClose}>
              {translator.__('chat_poll_close')}
            </button>
          </>
        )}
      </div>
      {error && (
        <div role="alert" className={styles.error}>
          {error}
        </div>
      )}
    </div>
  );
}
