/*
 * Converts the server's report on a message into two lists of people, those who acknowledged it
 * and those still pending, both read by the same rules.
 */
import { photoUrl } from './photoUrl';
import type { AckPerson, AckReport } from './records';
import { eachOf, isPayload, type Payload, textOrEmpty, toMillis, toWholeNumber } from './valueRules';

function toAckPerson(value: unknown): AckPerson | null {
  if (!isPayload(value)) return null;
  const id = toWholeNumber(value.user_id ?? value.id);
  // An ID of 0 means missing or invalid, so that person is left out of the list.
  if (!id) return null;
  return {
    id,
    name: textOrEmpty(value.name),
    avatarUrl: photoUrl(value.avatar_url, value.avatar_updated_at),
    ackedAt: value.acknowledged_at == null ? null : toMillis(value.acknowledged_at),
  };
}

export function toAckReport(response?: unknown): AckReport {
  const report: Payload = isPayload(response) ? response : {};
  return {
    messageId: toWholeNumber(report.message_id),
    ackType: typeof report.ack_type === 'string' ? report.ack_type : null,
    acknowledged: eachOf(report.acknowledged, toAckPerson),
    pending: eachOf(report.pending, toAckPerson),
  };
}
