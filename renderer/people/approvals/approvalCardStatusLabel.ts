import { describeWhen } from '../../foundation/dates/whenLabels';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import type { Card, CardKind } from '../../server/chatAdapters/records';
import { approvedLabel, declinedLabel } from './approvalCardLabels';

/** Keys of the texts that say where a decision was made, for example "from your Inbox" or "from their Inbox". */
const places = new Map<string | null, [own: string, theirs: string]>([
  ['inbox', ['chat_card_from_your_inbox', 'chat_card_from_their_inbox']],
  ['approvals_page', ['chat_card_on_approvals_page', 'chat_card_on_approvals_page']],
  ['home', ['chat_card_from_your_home', 'chat_card_from_their_home']],
  ['today', ['chat_card_from_your_today', 'chat_card_from_their_today']],
  ['phone', ['chat_card_on_your_phone', 'chat_card_on_their_phone']],
  ['email', ['chat_card_from_email', 'chat_card_from_email']],
  ['teams', ['chat_card_in_teams', 'chat_card_in_teams']],
  ['slack', ['chat_card_in_slack', 'chat_card_in_slack']],
  ['ask_ai', ['chat_card_with_ask_ai', 'chat_card_with_ask_ai']],
  ['chat', ['chat_card_in_chat', 'chat_card_in_chat']],
]);

const doneWords: Partial<Record<CardKind, string>> = {
  sign: 'chat_card_signed',
  notice: 'chat_card_seen',
  open_shift: 'chat_card_claimed',
};

function doneLabel({ kind, pendingApproval }: Card, name: string | undefined): string {
  if (kind === 'link') return translator.__('chat_card_done');
  const key = doneWords[kind] ?? 'chat_card_acknowledged';
  const line = name ? fillTemplate(`${key}_by`, { name }) : translator.__(key);
  return kind === 'open_shift' && pendingApproval ? fillTemplate('chat_card_waiting_for_approval', { line }) : line;
}

/** Returns the outcome of an approval card, for example "Approved by Ann". Empty while the card is pending. */
export function approvalCardStatusLabel(card: Card, meId: number | null): string {
  const { status, decidedBy, decidedVia, outcome, goneReason } = card;
  const isMine = decidedBy !== null && meId !== null && Number(decidedBy.id) === Number(meId);
  const name = isMine ? translator.__('chat_card_you') : decidedBy?.name;
  switch (status) {
    case 'pending':
      return '';
    case 'approved':
      return approvedLabel(card, name);
    case 'rejected':
      return declinedLabel(card, name);
    case 'done':
      return doneLabel(card, name);
  }
  const place = decidedBy && places.get(decidedVia)?.[isMine ? 0 : 1];
  const where = place ? translator.__(place) : null;
  if (outcome === 'approved') return approvedLabel(card, name, where);
  if (outcome === 'rejected') return declinedLabel(card, name, where);
  return goneReason ?? translator.__('chat_card_already_handled');
}

/** Returns the time of the decision. The day is added only if it differs from the day of the message. */
export function cardDecisionTime({ decidedAt }: Card, postedAt: number | null): string {
  if (decidedAt === null) return '';
  const { kind, time, day } = describeWhen(decidedAt, postedAt ?? undefined);
  return kind === 'same' ? time : fillTemplate(`chat_card_${kind}_at`, { time, day });
}
