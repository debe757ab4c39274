/*
 * Settles what the assistant has left open for a person: action requests in chats, tool
 * confirmations and forms. The confirmation and form handlers take the pending entry by its id,
 * run it, hand the outcome to `settleTurn` under the same id and return the same text.
 */
import { z } from 'zod';
import { decideAction } from '../askAi/inChats/actionRequests';
import { confirmations, forms } from '../askAi/pendingActions';
import { settleTurn } from '../askAi/settleTurn';
import { text } from '../http/fields';
import { route } from '../http/route';

const base = '/api/v1/ask_ai';
const decisionRules = z.strictObject({
  confirmation_id: text,
  approved: z.boolean(),
  conversation_id: text.optional(),
});
const decideInChat = (path: string, status: 'confirmed' | 'cancelled') =>
  route(`POST /api/v1/chat/ask_ai/actions/:action/${path}`, {}, ({ company, me, params }) => ({
    success: true,
    action_request: decideAction(company, me, params.action ?? '', status),
  }));
const inputRules = z.strictObject({ input_id: text, data: z.record(z.string(), z.unknown()) });

export const askAiDecisions = [
  decideInChat('confirm', 'confirmed'),
  decideInChat('cancel', 'cancelled'),

  route(`POST ${base}/confirm_tool`, { body: decisionRules }, ({ company, me, body }) => {
    const action = confirmations.take(company, me, body.confirmation_id);
    // A declined action isn't run, but its fixed sentence still goes through `settleTurn`, so the
    // turn is settled whichever way the user decides.
    const outcome = body.approved ? action.run() : 'Then I’ll leave it as it is.';
    settleTurn(company, me, body.confirmation_id, outcome);
    return { success: true, text: outcome };
  }),

  route(`POST ${base}/playbook_input`, { body: inputRules }, ({ company, me, body }) => {
    const outcome = forms.take(company, me, body.input_id).run(body.data);
    settleTurn(company, me, body.input_id, outcome);
    return { success: true, text: outcome };
  }),
];
