/*
 * Converts the payload of an app's card into a `Card` with a fixed set of fields. `toCard` reads
 * the state and the user's rights, and passes the `row` part to `toCardRow`, which reads the
 * visible content with `toCardField` and `toCardPerson`. Links and images go through
 * `safeRelativePath` and `safeImageUrl`, so an address that they refuse becomes null while the
 * rest of the card remains.
 */
import { toIdName } from './onShift';
import type { Card, CardField, CardPerson, CardRow, PersonRef } from './records';
import { safeImageUrl, safeRelativePath } from './safeAddresses';
import {
  eachOf,
  exactFlag,
  isPayload,
  nonBlankOrNull,
  numberOrNull,
  oneOf,
  type Payload,
  textOrEmpty,
  timeOrNull,
  toWholeNumber,
} from './valueRules';

/**
 * A kind outside this list is shown as `approval`. When the server gains a new kind, add it here,
 * or its cards are treated as approvals.
 */
const KINDS = ['approval', 'acknowledge', 'sign', 'link', 'notice', 'open_shift', 'app_event'] as const;
/**
 * An unknown status becomes `pending`. `outcome` has no such default, so it doesn't claim a
 * decision that wasn't sent.
 */
const STATUSES = ['pending', 'approved', 'rejected', 'done', 'gone'] as const;

export function toPersonRef(value: unknown): PersonRef | null {
  if (!isPayload(value) || value.id == null) return null;
  return { id: toWholeNumber(value.id), name: textOrEmpty(value.name) };
}

export function toCardField(value: unknown): CardField | null {
  if (!isPayload(value)) return null;
  // Only undefined counts as not sent. A null `from` or `to` still makes a change, and one of the
  // two is enough.
  const hasChange = value.from !== undefined || value.to !== undefined;
  const field = {
    label: nonBlankOrNull(value.label),
    value: nonBlankOrNull(value.value),
    change: hasChange ? { from: textOrEmpty(value.from), to: textOrEmpty(value.to) } : null,
  };
  // Drops a field with nothing to show. A `change` object is always truthy, so a field that has
  // only a change is kept.
  return field.label || field.value || field.change ? field : null;
}

/**
 * The name is required, and a person with a blank one is dropped. The line and the image are
 * optional.
 */
export function toCardPerson(value: unknown): CardPerson | null {
  const name = isPayload(value) ? nonBlankOrNull(value.name) : null;
  if (!isPayload(value) || !name) return null;
  return { name, line: nonBlankOrNull(value.line), imageUrl: safeImageUrl(value.image_url) };
}

function toCardRow(value: unknown): CardRow {
  // A missing or malformed row gives a row of empty values instead of failing, so the card keeps
  // its ID and its state.
  const row: Payload = isPayload(value) ? value : {};
  return {
    kindLabel: textOrEmpty(row.kind_label),
    subject: textOrEmpty(row.subject),
    subjectSecondary: nonBlankOrNull(row.subject_secondary),
    summary: nonBlankOrNull(row.summary),
    amount: nonBlankOrNull(row.amount),
    urgencyLabel: nonBlankOrNull(row.urgency_label),
    details: eachOf(row.details, toCardField),
    deepLink: safeRelativePath(row.deep_link),
    deepLinkLabel: nonBlankOrNull(row.deep_link_label),
    approveLabel: nonBlankOrNull(row.approve_label),
    rejectLabel: nonBlankOrNull(row.reject_label),
    approvedLabel: nonBlankOrNull(row.approved_label),
    approvedKey: nonBlankOrNull(row.approved_key),
    rejectedLabel: nonBlankOrNull(row.rejected_label),
    rejectedKey: nonBlankOrNull(row.rejected_key),
    actLabel: nonBlankOrNull(row.act_label),
    blockedReason: nonBlankOrNull(row.blocked_reason),
    imageUrl: safeImageUrl(row.image_url),
    imageAlt: nonBlankOrNull(row.image_alt),
    people: eachOf(row.people, toCardPerson),
    more: nonBlankOrNull(row.more),
  };
}

/**
 * Reads a card from a connected app. Null when the card has no ID, because the user couldn't respond to such a card.
 */
export function toCard(value: unknown): Card | null {
  // Compared with null below, not tested for truth, so an ID of 0 isn't mistaken for a missing
  // one.
  const id = isPayload(value) ? numberOrNull(value.id) : null;
  if (!isPayload(value) || id === null) return null;
  return {
    id,
    kind: oneOf(KINDS, value.kind) ?? 'approval',
    status: oneOf(STATUSES, value.status) ?? 'pending',
    decidedBy: toIdName(value.decided_by),
    decidedAt: timeOrNull(value.decided_at),
    outcome: oneOf(['approved', 'rejected'], value.outcome),
    decidedVia: nonBlankOrNull(value.decided_via),
    goneReason: nonBlankOrNull(value.gone_reason),
    canApprove: exactFlag(value.can_approve),
    canReject: exactFlag(value.can_reject),
    declineNeedsReason: exactFlag(value.decline_needs_reason),
    canAct: exactFlag(value.can_act),
    actNeedsApp: exactFlag(value.act_needs_app),
    pendingApproval: exactFlag(value.pending_approval),
    row: toCardRow(value.row),
  };
}
