/*
 * Keeps the polls of a company and describes them for a viewer. makePoll registers a poll before
 * it has a message, and pollExtras wraps it in a function of the viewer, the form in which
 * messagePayload calls a message's extras.
 */
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import type { Message, Person } from '../company/records';

export interface Poll {
  id: number;
  message: Message | null;
  question: string;
  options: string[];
  allowMultiple: boolean;
  author: Person;
  closed: boolean;
  /** Indexes of the chosen options, keyed by person. */
  votes: Map<Person, number[]>;
}

export const pollsOf = perCompany(() => new Map<number, Poll>());

export function pollPayload(poll: Poll, viewer: Person | null) {
  // One entry per chosen option, not per person. If one person chose 0 and 2 and another chose 2,
  // three options have 1, 0 and 2 votes, `total_votes` is 3 and `voter_count` is 2.
  const votes = [...poll.votes.values()].flat();
  return {
    id: poll.id,
    question: poll.question,
    options: poll.options.map((option, index) => ({
      text: option,
      votes: votes.filter((vote) => vote === index).length,
    })),
    total_votes: votes.length,
    voter_count: poll.votes.size,
    my_votes: (viewer && poll.votes.get(viewer)) ?? [],
    closed: poll.closed,
    allow_multiple: poll.allowMultiple,
    author_id: poll.author.id,
  };
}

/** Creates a poll without votes. Its `message` is set when the poll is posted. */
export function makePoll(
  company: Company,
  draft: Pick<Poll, 'question' | 'options' | 'allowMultiple' | 'author'>,
): Poll {
  const poll: Poll = { ...draft, id: company.nextId(), message: null, closed: false, votes: new Map() };
  pollsOf(company).set(poll.id, poll);
  return poll;
}

/**
 * The votes are counted when the returned function is called, so later payloads include votes that
 * came in since.
 */
export const pollExtras = (poll: Poll) => (viewer: Person | null) => ({ poll: pollPayload(poll, viewer) });
