/*
 * Helps with writing in chats: it improves a draft, suggests replies to a message and summarizes a
 * room or a thread. The first route needs just the text and a mode, while the other two run
 * through `roomRoute` and look up messages in that room.
 */
import { z } from 'zod';
import { postSummary } from '../askAi/inChats/postSummary';
import { suggestReplies } from '../askAi/inChats/suggestReplies';
import { improveText, writingModes } from '../askAi/writing/improveText';
import { isMasked } from '../chat/messagePayload';
import { roomRoute } from '../chat/roomRoute';
import { findMessage } from '../chat/rooms';
import { id, nonBlank, text } from '../http/fields';
import { refuse } from '../http/refuse';
import { route } from '../http/route';

const MOST_CHARS = 4000;

const replyContext = z.strictObject({
  scope: z.enum(['room', 'thread']),
  room_id: id,
  target_message_id: id,
  thread_root_id: id.optional(),
});

export const askAiWriting = [
  route(
    'POST /api/v1/ask_ai/composer_assist',
    {
      body: z.strictObject({
        text: nonBlank,
        mode: z.enum(writingModes),
        format: z.literal('chat_body').optional(),
        context: replyContext.optional(),
      }),
    },
    ({ body }) => {
      // A text of exactly 4000 characters is still accepted.
      if (body.text.length > MOST_CHARS) return refuse(422, 'too_long', 'This text is too long.');
      return { success: true, ...improveText(body.text, body.mode) };
    },
  ),

  roomRoute(
    'POST /ask_ai/suggest_replies',
    { body: z.strictObject({ message_id: id, context_scope: text.optional(), thread_root_id: id.optional() }) },
    ({ me, room, body }) => {
      const message = findMessage(room, body.message_id);
      // A message that is masked for this person gets no suggestions, because they could give away
      // what it says.
      return { suggestions: isMasked(message, me) ? [] : suggestReplies(message) };
    },
  ),

  roomRoute(
    'POST /ask_ai/summarize',
    { body: z.strictObject({ thread_root_id: id.optional() }).optional() },
    ({ company, room, body }) => {
      // Null stands for the whole room. The body itself may be missing too, hence the `?.`.
      postSummary(company, room, body?.thread_root_id ? findMessage(room, body.thread_root_id) : null);
      return { success: true, status: 'processing' };
    },
  ),
];
