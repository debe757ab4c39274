/*
 * Turns the cards in a company's chats into a summary of what one person still has to deal with.
 * Pending cards from that person's rooms are sorted newest first, then split by kind: approvals
 * get a detailed payload with button labels and requester, and the others get a short one that
 * links to the chat message. Card rows hold untyped values, so their texts pass through one check
 * before they reach the result.
 */
import { type Card, cardsOf } from '../chat/cards';
import type { Company } from '../company/Company';
import { avatarOf, isoTime } from '../company/personPayload';
import type { Message, Person } from '../company/records';
import { seedPerson } from '../company/seedPerson';

type Posted = Card & { message: Message };

/**
 * Anything but a non-empty string becomes null, so a number or '' in a row counts as absent.
 * Titles turn that null back into ''.
 */
const textOf = (value: unknown): string | null => (typeof value === 'string' && value ? value : null);

const chatPath = ({ id, room }: Message) => `/apps/chat/rooms/${room.id}?message=${id}#message-${id}`;

function requestPayload(company: Company, { id, row, message, declineNeedsReason, askedBy }: Posted) {
  const requester = askedBy ? seedPerson(company, askedBy) : null;
  return {
    id,
    source: 'chat_card',
    title: textOf(row.subject) ?? '',
    subtitle: textOf(row.subject_secondary),
    kind_label: textOf(row.kind_label),
    url: textOf(row.deep_link),
    requested_at: isoTime(message.createdAt),
    urgency: row.urgency_label ? 'high' : null,
    urgency_label: textOf(row.urgency_label),
    can_approve: true,
    can_decline: true,
    approve_label: textOf(row.approve_label),
    decline_label: textOf(row.reject_label),
    approved_label: textOf(row.approved_label),
    approved_key: textOf(row.approved_key),
    rejected_label: textOf(row.rejected_label),
    rejected_key: textOf(row.rejected_key),
    decline_needs_reason: declineNeedsReason ?? false,
    approve_question: textOf(row.approve_question),
    decline_question: textOf(row.decline_question),
    requester: requester?.name ?? null,
    requester_id: requester?.id ?? null,
    requester_photo: requester && avatarOf(company, requester).url,
    icon: textOf(row.icon),
    details: Array.isArray(row.details) ? row.details : [],
    amount: textOf(row.amount),
    blocked_reason: textOf(row.blocked_reason),
    deep_link_label: textOf(row.deep_link_label),
  };
}

const acknowledgePayload = ({ id, kind, row, message }: Posted) => ({
  kind,
  id,
  title: textOf(row.subject) ?? '',
  kind_label: textOf(row.kind_label),
  url: chatPath(message),
  asked_at: isoTime(message.createdAt),
  overdue: false,
  open_label: null,
  icon: null,
});

/**
 * Limits each of the two lists separately. The counts use the full lists: 11 pending approvals
 * give a count of 11 but 8 items.
 */
const SHOWN = 8;

/** Returns the requests in the user's chats that the user must still decide on or acknowledge. */
export function pendingRequestsFor(company: Company, me: Person) {
  // The last condition also drops cards without a message, which pass the author check because
  // undefined differs from `me`. The `Posted` type guard relies on this.
  const open = [...cardsOf(company).values()].filter(
    (card): card is Posted =>
      card.status === 'pending' && card.message?.author !== me && Boolean(card.message?.room.members.has(me.id)),
  );
  // Sorts in place, which is harmless because `filter` made a new array. Both filters below keep
  // this order, so `slice` keeps the newest cards.
  const newestFirst = open.sort((one, other) => other.message.createdAt - one.message.createdAt);
  const toDecide = newestFirst.filter(({ kind }) => kind === 'approval');
  const others = newestFirst.filter(({ kind }) => kind !== 'approval');
  return {
    count: open.length,
    to_decide: { count: toDecide.length, items: toDecide.slice(0, SHOWN).map((card) => requestPayload(company, card)) },
    to_acknowledge_count: others.length,
    items: others.slice(0, SHOWN).map(acknowledgePayload),
    degraded: [],
  };
}
