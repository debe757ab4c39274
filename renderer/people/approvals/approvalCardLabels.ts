/*
 * Chooses the icon and the words of an approval card. The kind leads to a look with an icon and
 * two text keys, while the functions for outcomes combine a label, a person and a place into a
 * sentence. Labels sent by a connected app come first, except that a known key selects a
 * translated sentence once the person is known.
 */
import {
  CalendarPlus,
  CircleCheck,
  ClipboardCheck,
  type LucideIcon,
  Megaphone,
  Signature,
  SquareArrowOutUpRight,
  TriangleAlert,
} from 'lucide-react';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';

/**
 * An empty string is treated like a missing text throughout, because the checks are for
 * truthiness.
 */
type Text = string | null | undefined;

/** The fields that determine the labels of an approval card. `row` can contain a connected app's own labels. */
interface LabelledCard {
  kind: string;
  row: {
    approvedLabel?: Text;
    approvedKey?: Text;
    rejectedLabel?: Text;
    rejectedKey?: Text;
    actLabel?: Text;
  };
}

/**
 * `label` and `act` are text keys, which are translated only when a label is requested.
 */
interface KindLook {
  icon: LucideIcon;
  label: string;
  act: string;
}

/**
 * Also the fallback for a kind that has no entry in `looks`.
 */
const approval: KindLook = { icon: ClipboardCheck, label: 'chat_card_approval', act: 'chat_card_acknowledge' };

/**
 * In a Map, a kind such as 'constructor' finds nothing, whereas a plain object would return an
 * inherited property.
 */
const looks = new Map<string, KindLook>([
  ['acknowledge', { icon: CircleCheck, label: 'chat_card_to_acknowledge', act: 'chat_card_acknowledge' }],
  ['sign', { icon: Signature, label: 'chat_card_to_sign', act: 'chat_card_sign' }],
  ['link', { icon: SquareArrowOutUpRight, label: 'chat_card_to_do', act: 'chat_card_acknowledge' }],
  ['notice', { icon: TriangleAlert, label: 'chat_card_to_see', act: 'chat_card_mark_seen' }],
  ['open_shift', { icon: CalendarPlus, label: 'chat_card_open_shift', act: 'chat_card_claim_shift' }],
  ['app_event', { icon: Megaphone, label: 'chat_card_update', act: 'chat_card_acknowledge' }],
]);

const lookOf = ({ kind }: LabelledCard) => looks.get(kind) ?? approval;

export const approvalCardIcon = (card: LabelledCard): LucideIcon => lookOf(card).icon;
export const approvalCardKindLabel = (card: LabelledCard): string => translator.__(lookOf(card).label);
export const approvalCardActLabel = (card: LabelledCard): string =>
  card.row.actLabel || translator.__(lookOf(card).act);

/** Outcomes with a translated sentence. Each has the text keys `chat_card_<key>_by` and `chat_card_<key>_by_place`. */
const doneKeys = new Set([
  'accepted',
  'checked',
  'completed',
  'verified',
  'assigned',
  'sent_back',
  'returned_for_changes',
  'returned',
  'dismissed',
]);

/**
 * With the key 'declined', the text is `chat_card_declined_by_place` if there is a place and
 * `chat_card_declined_by` if not, so a new key needs both texts.
 */
const byLabel = (key: string, name: string, place: Text, done = ''): string =>
  fillTemplate(`chat_card_${key}_by${place ? '_place' : ''}`, { name, place, done });

/**
 * Without a name, the app's word is returned as it is and the place is dropped. An unknown key
 * uses the general sentence around `done`: 'Paid' and 'Ann' give "Paid by Ann".
 */
export function approvalCardDoneLabel(key: Text, done: string, who: Text, where?: Text): string {
  if (!who) return done;
  return byLabel(key && doneKeys.has(key) ? key : 'done', who, where, done);
}

export function approvedLabel({ row }: LabelledCard, who?: Text, where?: Text): string {
  if (row.approvedLabel) return approvalCardDoneLabel(row.approvedKey, row.approvedLabel, who, where);
  return who ? byLabel('approved', who, where) : translator.__('chat_card_approved');
}

export function declinedLabel({ row }: LabelledCard, who?: Text, where?: Text): string {
  if (row.rejectedLabel) return approvalCardDoneLabel(row.rejectedKey, row.rejectedLabel, who, where);
  return who ? byLabel('declined', who, where) : translator.__('chat_card_declined');
}
