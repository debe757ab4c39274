import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';

/** The backup person of an important message, who is notified if the members don't confirm the message in time. */
export interface Escalation {
  backup: Person;
  minutes: number;
  at: number;
  /** Time at which the backup person was notified. Null before. */
  toldAt: number | null;
  timer: NodeJS.Timeout;
}

export const escalationsOf = perCompany(() => new Map<Message, Escalation>());

const waitLabels: Record<number, string> = { 60: '1 hour', 120: '2 hours', 240: '4 hours', 1440: '1 day' };

const pendingCount = ({ room, acknowledged }: Message) => room.members.size - 1 - acknowledged.size;

export function escalationPayload(company: Company, message: Message) {
  const escalation = escalationsOf(company).get(message);
  if (!escalation) return null;
  const { backup, minutes, at, toldAt } = escalation;
  const pending = pendingCount(message);
  const open = pending > 0 ? 'pending' : 'everyone_confirmed';
  return {
    state: toldAt === null ? open : 'notified',
    backup: { id: backup.id, name: backup.name },
    wait_label: waitLabels[minutes] ?? `${minutes} minutes`,
    escalate_at: isoTime(at),
    escalated_at: isoTime(toldAt),
    pending_count: pending,
    can_cancel: toldAt === null && pending > 0,
  };
}
