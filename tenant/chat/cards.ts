/*
 * Keeps cards by id for each company and ties each card to the chat message that shows it.
 * askApproval makes the card first, then a message whose extras build the card's payload on
 * demand, and announces that message last. A decision changes the shared card object and sends a
 * fresh payload to the message's room. A card leaves pending only once here, since decideCard
 * refuses a card that is already decided.
 */
import type { CardSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';
import { refuse } from '../http/refuse';
import { directRoom } from './changeRooms';
import { announceMessage, notifyRoom } from './events';
import { makeMessage } from './makeMessage';

/** A request from a connected app, shown as a card in a chat message. */
export interface Card extends CardSeed {
  id: number;
  /**
   * Null from makeCard until the caller attaches a message. Until then findCard answers 404 for
   * everybody, and a decision is stored without notifying a room.
   */
  message: Message | null;
  /** "gone" means that the request was decided outside the chat, for example on the Today page. */
  status: 'pending' | 'approved' | 'rejected' | 'done' | 'gone';
  decided: { by: Person; at: number; via: 'chat' | 'today'; outcome: 'approved' | 'rejected' | null } | null;
}

export const cardsOf = perCompany(() => new Map<number, Card>());

export function makeCard(company: Company, seed: CardSeed): Card {
  const card: Card = { ...seed, id: company.nextId(), message: null, status: 'pending', decided: null };
  cardsOf(company).set(card.id, card);
  return card;
}

/**
 * can_reject stays false when a reason is required, although decideCard accepts a rejection that
 * has one. A pending approval with declineNeedsReason gives can_approve true, can_reject false and
 * decline_needs_reason true.
 */
export function cardPayload({ id, kind, row, status, decided, declineNeedsReason }: Card) {
  const isOpen = status === 'pending';
  return {
    id,
    kind,
    row,
    status,
    decided_by: decided && { id: decided.by.id, name: decided.by.name },
    decided_at: isoTime(decided?.at ?? null),
    decided_via: decided?.via ?? null,
    outcome: status === 'gone' ? (decided?.outcome ?? null) : null,
    can_approve: isOpen && kind === 'approval',
    can_reject: isOpen && kind === 'approval' && !declineNeedsReason,
    can_act: isOpen && kind !== 'approval',
    decline_needs_reason: declineNeedsReason ?? false,
  };
}

/** Returns a card. Fails with 404 when it isn't in one of the user's chats. */
export function findCard(company: Company, person: Person, id: number): Card {
  const card = cardsOf(company).get(id);
  return card?.message?.room.members.has(person.id) ? card : refuse(404, 'card_not_found', 'This is no longer there.');
}

/**
 * Kinds that are missing here accept only "acknowledge".
 */
const verdicts: Record<string, string[]> = {
  approval: ['approve', 'reject'],
  notice: ['seen'],
  open_shift: ['claim'],
  sign: ['sign'],
};

const outcomes: Record<string, 'approved' | 'rejected'> = { approve: 'approved', reject: 'rejected' };

interface Decision {
  by: Person;
  verdict: string;
  via?: 'chat' | 'today';
  reason?: string;
}

export function decideCard(company: Company, card: Card, { by, verdict, via = 'chat', reason = '' }: Decision): void {
  if (card.status !== 'pending') {
    refuse(409, 'already_decided', 'Somebody has decided this already.', { card: cardPayload(card) });
  }
  if (!(verdicts[card.kind] ?? ['acknowledge']).includes(verdict)) {
    refuse(422, 'validation_error', 'This can not be decided that way.');
  }
  if (verdict === 'reject' && card.declineNeedsReason && !reason.trim()) {
    refuse(422, 'reason_required', 'Please say why you decline this.');
  }
  const outcome = outcomes[verdict] ?? null;
  // Approving in the chat gives the status "approved". Approving via "today" gives "gone", and
  // only the outcome still says "approved". The verdict "seen" has no outcome, so in the chat it
  // ends as "done".
  card.status = via === 'today' ? 'gone' : (outcome ?? 'done');
  card.decided = { by, at: company.now(), via, outcome };
  const { message } = card;
  if (!message) return;
  const payload = { id: message.id, update_kind: 'card', card: cardPayload(card) };
  notifyRoom(company, message.room, 'message:updated', payload);
}

/** Asks the person `of` to approve or reject something. */
export function askApproval(
  company: Company,
  from: Person,
  of: Person,
  { subject, needsReason = false }: { subject: string; needsReason?: boolean },
): { card: number } {
  const row = { kind_label: 'Request', subject };
  const card = makeCard(company, { kind: 'approval', row, declineNeedsReason: needsReason });
  const { room } = directRoom(company, from, of);
  // The card needs its message before the announcement, because findCard reaches a card only
  // through its message's room.
  card.message = makeMessage(company, room, from, { text: subject, extras: () => ({ card: cardPayload(card) }) });
  announceMessage(company, card.message);
  return { card: card.id };
}
