import { z } from 'zod';
import { sendMessage } from '../chat/changeMessages';
import { tellRoom } from '../chat/events';
import { messagePayload } from '../chat/messagePayload';
import { type RoomCall, roomRoute } from '../chat/roomRoute';
import { perCompany } from '../company/perCompany';
import type { Message, Person } from '../company/records';
import { nonBlank } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';

interface Poll {
  id: number;
  message: Message | null;
  question: string;
  options: string[];
  allowMultiple: boolean;
  author: Person;
  closed: boolean;
  /** Person to the indexes of the options they chose. */
  votes: Map<Person, number[]>;
}

const allPolls = perCompany(() => new Map<number, Poll>());

function pollPayload(poll: Poll, viewer: Person | null) {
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

function findPoll({ company, room, params }: RoomCall): Poll {
  const poll = allPolls(company).get(Number(params.poll));
  return poll?.message?.room === room ? poll : refuse(404, 'poll_not_found', 'This poll no longer exists.');
}

function announce({ company, me, room }: RoomCall, poll: Poll) {
  const change = { id: poll.message?.id, update_kind: 'poll', poll: pollPayload(poll, null) };
  tellRoom(company, room, 'message:updated', change);
  return { poll: pollPayload(poll, me) };
}

export const polls = [
  roomRoute(
    'POST /polls',
    {
      body: z.strictObject({
        question: nonBlank.max(200),
        options: z.array(nonBlank.max(200)).min(2),
        allow_multiple: z.boolean(),
      }),
    },
    ({ company, me, room, body }) => {
      const poll: Poll = {
        id: company.nextId(),
        message: null,
        question: body.question,
        options: body.options,
        allowMultiple: body.allow_multiple,
        author: me,
        closed: false,
        votes: new Map(),
      };
      allPolls(company).set(poll.id, poll);
      const extras = (viewer: Person | null) => ({ poll: pollPayload(poll, viewer) });
      poll.message = sendMessage(company, room, me, { text: body.question, extras });
      return new Reply(201, { message: messagePayload(company, poll.message, me) });
    },
  ),

  roomRoute(
    'POST /polls/:poll/vote',
    { body: z.strictObject({ option_indexes: z.array(z.number().int().min(0)) }) },
    (call) => {
      const poll = findPoll(call);
      const choice = call.body.option_indexes;
      if (poll.closed) return refuse(422, 'poll_closed', 'This poll is closed.');
      if (choice.some((index) => index >= poll.options.length) || (choice.length > 1 && !poll.allowMultiple)) {
        return refuse(422, 'validation_error', 'This poll has no such choice.');
      }
      if (choice.length) poll.votes.set(call.me, choice);
      else poll.votes.delete(call.me);
      return announce(call, poll);
    },
  ),

  roomRoute('POST /polls/:poll/close', {}, (call) => {
    const poll = findPoll(call);
    if (poll.author !== call.me && !call.membership.admin) refuse(403, 'forbidden', 'Only its author closes a poll.');
    poll.closed = true;
    return announce(call, poll);
  }),
];
