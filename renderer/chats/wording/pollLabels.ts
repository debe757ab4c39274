/*
 * Builds the texts of a poll and the share of each option. Zero votes are handled separately, both
 * in the voter text and in the percentage.
 */
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Poll } from '../../server/chatAdapters/records';
import { countLabel } from './countLabel';

export function pollModeLabel({ closed, allowMultiple }: Pick<Poll, 'closed' | 'allowMultiple'>): string {
  // A closed poll gets the same label whether it allowed one choice or several.
  if (closed) return translator.__('chat_poll_closed_label');
  return translator.__(allowMultiple ? 'chat_poll_choose_any' : 'chat_poll_choose_one');
}

export const pollVoterLabel = ({ voterCount }: Pick<Poll, 'voterCount'>): string =>
  voterCount === 0
    ? translator.__('chat_poll_no_votes')
    : countLabel(voterCount, 'chat_poll_one_voted', 'chat_poll_n_voted');

export function pollMyVotesLabel({ options, myVotes }: Pick<Poll, 'options' | 'myVotes'>): string | null {
  // `myVotes` contains positions in `options`. Positions outside the list and options with a blank
  // text are left out.
  const chosen = myVotes.map((index) => options[index]?.text).filter((text) => text?.trim());
  return chosen.length > 0 ? fillTemplate('chat_poll_you_voted', { choice: chosen.join(', ') }) : null;
}

export const pollVotesLabel = (votes: number): string => countLabel(votes, 'chat_poll_one_vote', 'chat_poll_n_votes');

/**
 * Returns the percentage of the votes for an option. In a poll with several choices, returns the percentage of the
 * voters instead, so the sum can exceed 100.
 */
export function pollOptionPercent(poll: Pick<Poll, 'allowMultiple' | 'voterCount' | 'totalVotes'>, votes: number) {
  const base = poll.allowMultiple ? poll.voterCount : poll.totalVotes;
  // With 2 of 7 votes, the result is 29. Without votes the base is 0, and the check avoids a
  // division that would give NaN or Infinity.
  return base > 0 ? Math.round((votes * 100) / base) : 0;
}
