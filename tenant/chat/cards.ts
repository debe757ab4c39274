import type { CardSeed } from '../CompanySeed';
import type { Company } from '../company/Company';
import { perCompany } from '../company/perCompany';
import { isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';

/** What waits on a person elsewhere in the platform, shown in a message. */
export interface Card extends CardSeed {
  id: number;
  message: Message | null;
  status: 'pending' | 'approved' | 'rejected' | 'done';
  decided: { by: Person; at: number } | null;
}

export const cardsOf = perCompany(() => new Map<number, Card>());

export function makeCard(company: Company, seed: CardSeed): Card {
  const card: Card = { ...seed, id: company.nextId(), message: null, status: 'pending', decided: null };
  cardsOf(company).set(card.id, card);
  return card;
}

export function cardPayload({ id, kind, row, status, decided }: Card) {
  const isOpen = status === 'pending';
  return {
    id,
    kind,
    row,
    status,
    decided_by: decided && { id: decided.by.id, name: decided.by.name },
    decided_at: isoTime(decided?.at ?? null),
    decided_via: decided && 'chat',
    can_approve: isOpen && kind === 'approval',
    can_reject: isOpen && kind === 'approval',
    can_act: isOpen && kind !== 'approval',
  };
}
