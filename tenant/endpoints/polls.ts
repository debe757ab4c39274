/*
 * Lets room members create polls, vote in them and close them. A poll lives in the company's poll
 * map and is tied to the chat message that shows it; that link decides which room it belongs to.
 * Votes and closing change the poll first and then announce it to the room as an update of that
 * message.
 */
import { z } from 'zod';
import { sendMessage } from '../chat/changeMessages';
import { checkCanWrite } from '../chat/checkCanWrite';
import { notifyRoom } from '../chat/events';
import { messagePayload } from '../chat/messagePayload';
import { makePoll, type Poll, pollExtras, pollPayload, pollsOf } from '../chat/polls';
import { type RoomCall, roomRoute } from '../chat/roomRoute';
import { nonBlank } from '../http/fields';
import { Reply } from '../http/Reply';
import { refuse } from '../http/refuse';

/**
 * Compares the room of the poll's message with the room of the call, so a poll id from another
 * room gives a 404, as does an id that isn't a number.
 */
function findPoll({ company, room, params }: RoomCall): Poll {
  const poll = pollsOf(company).get(Number(params.poll));
  return poll?.message?.room === room ? poll : refuse(404, 'poll_not_found', 'This poll no longer exists.');
}

/**
 * The event goes to the whole room, so its payload is built for nobody in particular; only the
 * reply is built for the caller.
 */
function announce({ company, me, room }: RoomCall, poll: Poll) {
  const change = { id: poll.message?.id, update_kind: 'poll', poll: pollPayload(poll, null) };
  notifyRoom(company, room, 'message:updated', change);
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
    ({ company, me, room, membership, body }) => {
      checkCanWrite(room, membership);
      const { question, options, allow_multiple: allowMultiple } = body;
      const poll = makePoll(company, { question, options, allowMultiple, author: me });
      // The poll has to exist before its message, because the extras are made from it. The message
      // is then linked back, and without that link findPoll would refuse every vote.
      poll.message = sendMessage(company, room, me, { text: question, extras: pollExtras(poll) });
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
      // Indexes start at 0, so a poll with 3 options takes 0 to 2. A single-choice poll refuses
      // [1, 1] too, since only the length counts.
      if (choice.some((index) => index >= poll.options.length) || (choice.length > 1 && !poll.allowMultiple)) {
        return refuse(422, 'validation_error', 'This poll has no such choice.');
      }
      // A new vote replaces the person's earlier one, and an empty list withdraws it.
      if (choice.length) poll.votes.set(call.me, choice);
      else poll.votes.delete(call.me);
      return announce(call, poll);
    },
  ),

  roomRoute('POST /polls/:poll/close', {}, (call) => {
    const poll = findPoll(call);
    // Admins of the room may close a poll as well as its author.
    if (poll.author !== call.me && !call.membership.admin) refuse(403, 'forbidden', 'Only its author closes a poll.');
    poll.closed = true;
    return announce(call, poll);
  }),
];
