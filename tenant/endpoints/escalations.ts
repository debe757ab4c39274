/*
 * Sets or removes the backup person for a message, after the same check of author and importance
 * in both cases.
 */
import { z } from 'zod';
import { escalationPayload } from '../chat/escalations';
import { cancelEscalation, planEscalation } from '../chat/planEscalation';
import { type MessageCall, messageRoute } from '../chat/roomRoute';
import { id } from '../http/fields';
import { refuse } from '../http/refuse';

/**
 * Returns normally only if both conditions hold, since refuse ends the call. The author is checked
 * first, so other people get 403 whatever kind of message it is. Removing a backup passes through
 * here too.
 */
function checkMessage({ message, me }: MessageCall): void {
  if (message.author !== me) refuse(403, 'forbidden', 'Only its author chooses a backup.');
  if (message.ask !== 'important') refuse(422, 'not_important', 'Only important messages have a backup.');
}

/** Endpoints for choosing who is notified when an important message isn't confirmed in time. */
export const escalations = [
  messageRoute(
    'PUT /escalation',
    { body: z.strictObject({ escalate_to_user_id: id, escalate_after_minutes: id }) },
    (call) => {
      checkMessage(call);
      const { company, message, body } = call;
      // Must come before the payload is built, which reads the plan from the company and the
      // message.
      planEscalation(company, message, body.escalate_to_user_id, body.escalate_after_minutes);
      return { escalation: escalationPayload(company, message) };
    },
  ),

  messageRoute('DELETE /escalation', {}, (call) => {
    checkMessage(call);
    cancelEscalation(call.company, call.message);
    return { escalation: null };
  }),
];
