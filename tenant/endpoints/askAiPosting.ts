/*
 * Hands the answer named by `turn_id`, with the room and the membership that `roomRoute` provides,
 * to `postAnswer`.
 */
import { z } from 'zod';
import { postAnswer } from '../askAi/postAnswer';
import { roomRoute } from '../chat/roomRoute';
import { text } from '../http/fields';

export const askAiPosting = [
  roomRoute(
    'POST /ask_ai/post_answer',
    { body: z.strictObject({ turn_id: text }) },
    ({ company, room, membership, body }) => {
      postAnswer(company, room, membership, body.turn_id);
      return { success: true };
    },
  ),
];
