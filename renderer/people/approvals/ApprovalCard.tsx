/*
 * Renders one approval card inside a message: its kind, people and details, then either the
 * buttons of a pending card or a line that tells how it ended. The buttons are worked out from
 * flags on the card, and a click only calls `onDecide` or `onOpen`. The decision itself is not
 * stored here, so the parent has to pass in the new `card`, `busy` and `error`. As soon as the
 * status is no longer pending, the outcome replaces the buttons, and an error is no longer shown
 * even if one is still passed.
 */
import { Button } from '@mantine/core';
import { CircleCheck, CircleX, Info } from 'lucide-react';
import { useCallback, useRef } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { Card, CardKind } from '../../server/chatAdapters/records';
import styles from './ApprovalCard.module.css';
import { ApprovalCardPeople } from './ApprovalCardPeople';
import { ApprovalDetailsList } from './ApprovalDetailsList';
import { approvalCardActLabel, approvalCardIcon, approvalCardKindLabel } from './approvalCardLabels';
import { approvalCardStatusLabel, cardDecisionTime } from './approvalCardStatusLabel';

interface ApprovalCardProps {
  card: Card;
  /**
   * Compared with the person who decided, to word the outcome as "you". With null, no decision
   * counts as the user's own.
   */
  meId: number | null;
  /** Time of the message, in milliseconds since 1970. */
  postedAt: number | null;
  /**
   * Disables the buttons that send a decision, while buttons that open the website stay usable.
   */
  busy: boolean;
  error: string | null;
  onDecide: (verdict: string) => void;
  /** Opens a page of the company's website. */
  onOpen: (path: string) => void;
}

/**
 * What the main button sends for each kind. A kind without an entry, such as `app_event`, sends
 * 'acknowledge'.
 */
const verdicts: Partial<Record<CardKind, string>> = { notice: 'seen', open_shift: 'claim', sign: 'sign' };

/**
 * The keys cover statuses as well as outcomes, because a card that is gone is looked up by its
 * outcome if it has one.
 */
const outcomeIcons = { approved: CircleCheck, done: CircleCheck, rejected: CircleX, gone: Info, pending: Info };

/**
 * The plain English label 'Open' counts as no label, so that the translated word is shown in its
 * place.
 */
const openLabel = ({ row: { deepLinkLabel } }: Card): string =>
  deepLinkLabel && deepLinkLabel !== 'Open' ? deepLinkLabel : translator.__('chat_card_open');

interface Choice {
  label: string;
  isMain?: boolean;
  /** True for a button that opens the website. Other buttons send a decision to the server. */
  isLink?: boolean;
  run: () => void;
}

/** Returns the buttons of a pending card, in display order. */
function choicesOf({ card, onDecide, onOpen }: ApprovalCardProps): Choice[] {
  const { kind, row, canAct, actNeedsApp, canApprove, canReject, declineNeedsReason } = card;
  const { deepLink } = row;
  // The label can be the connected app's own, but the verdict is fixed by the caller, so an app's
  // wording never changes what is sent.
  const decide = (label: string, verdict: string, isMain = false): Choice => ({
    label,
    isMain,
    run: () => onDecide(verdict),
  });
  // Returns a list so that a card without a link adds no button when the result is spread. With
  // the link '/a', `declineNeedsReason` and no `canReject`, the user gets "Open to decline" and
  // then "Open", both leading to '/a'.
  const open = (label: string): Choice[] => (deepLink ? [{ label, isLink: true, run: () => onOpen(deepLink) }] : []);
  return [
    ...(canAct && kind !== 'approval'
      ? [decide(approvalCardActLabel(card), verdicts[kind] ?? 'acknowledge', true)]
      : []),
    ...(actNeedsApp ? open(translator.__('chat_card_open_to_finish')) : []),
    ...(canApprove ? [decide(row.approveLabel ?? translator.__('chat_card_approve'), 'approve', true)] : []),
    ...(canReject ? [decide(row.rejectLabel ?? translator.__('chat_card_decline'), 'reject')] : []),
    ...(!canReject && declineNeedsReason ? open(translator.__('chat_card_open_to_decline')) : []),
    ...open(openLabel(card)),
  ];
}

/**
 * A card that is gone with the outcome 'approved' gets the check icon. Without an outcome it falls
 * back to the icon of 'gone'.
 */
function Outcome({ card, meId, postedAt, onOpen }: ApprovalCardProps) {
  const { status, outcome, row } = card;
  const { deepLink } = row;
  // Empty when the time of the decision is unknown, in which case the separating dot is left out
  // too.
  const time = cardDecisionTime(card, postedAt);
  return (
    <div className={styles.outcome}>
      <Icon icon={outcomeIcons[(status === 'gone' && outcome) || status]} size={16} />
      <span>
        {approvalCardStatusLabel(card, meId)}
        {time && ` · ${time}`}
      </span>
      {deepLink && (
        <Button size="compact-xs" variant="subtle" onClick={() => onOpen(deepLink)}>
          {translator.__('chat_card_open')}
        </Button>
      )}
    </div>
  );
}

/** Shows a request from a connected app, for example to approve something or to sign. */
export function ApprovalCard(props: ApprovalCardProps) {
  const { card, busy, error } = props;
  const { id, status, outcome, row } = card;
  // The surrounding message is looked up from this element when the callback runs, so the callback
  // itself can stay the same between renders.
  const element = useRef<HTMLDivElement>(null);
  // The buttons disappear after a decision. The keyboard focus then moves to the message.
  const messageRow = useCallback(() => element.current?.closest<HTMLElement>('[role=listitem], li, article'), []);
  useRestoreFocus(busy, messageRow);
  return (
    <div
      ref={element}
      className={styles.card}
      data-card-id={id}
      data-status={status}
      data-outcome={outcome ?? undefined}
      aria-busy={busy}
    >
      <div className={styles.kind}>
        <Icon icon={approvalCardIcon(card)} size={15} />
        <span>{row.kindLabel || approvalCardKindLabel(card)}</span>
        {row.urgencyLabel && <span className={styles.urgency}>{row.urgencyLabel}</span>}
      </div>
      {row.subjectSecondary && <p>{row.subjectSecondary}</p>}
      <ApprovalCardPeople card={card} />
      <ApprovalDetailsList details={row.details} amount={row.amount} />
      {row.blockedReason && <p className={styles.muted}>{row.blockedReason}</p>}
      {status === 'pending' ? (
        <div className={styles.choices}>
          {choicesOf(props).map(({ label, isMain, isLink, run }, place) => (
            <Button
              // biome-ignore lint/suspicious/noArrayIndexKey: connected apps choose the labels, and two may be equal
              key={place}
              size="xs"
              variant={isMain ? 'filled' : 'default'}
              disabled={busy && !isLink}
              onClick={run}
            >
              {label}
            </Button>
          ))}
        </div>
      ) : (
        <Outcome {...props} />
      )}
      {error && status === 'pending' && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}
