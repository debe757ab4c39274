/*
 * Renders the body of the drawer for a request that the user can approve or decline. A decision
 * takes two steps: a button passes its verdict to `onPress`, the parent hands it back as `step`,
 * and `Confirmation` then takes the place of the buttons until the user confirms or cancels. The
 * parent owns the step, the reason and the error, so nothing here has to be reset when another
 * request is shown.
 */
import { Alert, Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import { ApprovalDetailsList } from '../../people/approvals/ApprovalDetailsList';
import { toCardField } from '../../server/chatAdapters/toCard';
import { eachOf } from '../../server/chatAdapters/valueRules';
import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest } from '../homeSchemas';
import { approveButtonLabel, declineButtonLabel, joinParts, requestedAtLabel } from '../rules/todayLabels';
import { DetailRow, DrawerConfirmButtons, ReasonField } from './drawerPieces';
import styles from './drawers.module.css';

interface RequestDrawerBodyProps {
  row: DecisionRequest;
  /** The decision that the user still has to confirm. Null when there is none. */
  step: Verdict | null;
  reason: string;
  online: boolean;
  busy: boolean;
  error: string | null;
  onReason: (reason: string) => void;
  onPress: (verdict: Verdict) => void;
  onConfirm: (verdict: Verdict) => void;
  onCancel: () => void;
}

/**
 * The narrower type of `step` rules out null. This is why `RequestDrawerBody` passes the checked
 * `step` again after spreading its props, whose own `step` may still be null.
 */
function Confirmation(props: RequestDrawerBodyProps & { step: Verdict }) {
  const { row, step, reason, online, busy, onReason, onConfirm, onCancel } = props;
  const isDecline = step === 'reject';
  // With `||`, an empty question from the server also gives way to the general one. With `??`, the
  // user would see an empty paragraph.
  const question = isDecline
    ? row.decline_question || translator.__('home_confirm_decline')
    : row.approve_question || translator.__('home_confirm_approve');
  // A reason made of spaces counts as missing: "  " is trimmed to "", so the confirm button stays
  // disabled. An approval shows no reason field and therefore can't lack one.
  const lacksReason = isDecline && row.decline_needs_reason && !reason.trim();
  return (
    <div className={styles.question}>
      <p>{question}</p>
      {isDecline && (
        <ReasonField required={row.decline_needs_reason} value={reason} disabled={busy} onChange={onReason} />
      )}
      <DrawerConfirmButtons
        canConfirm={online && !lacksReason}
        busy={busy}
        onConfirm={() => onConfirm(step)}
        onCancel={onCancel}
      />
    </div>
  );
}

export function RequestDrawerBody(props: RequestDrawerBodyProps) {
  const { row, step, online, busy, error, onPress } = props;
  // Blocks even the first step, although pressing a button here just opens the question and sends
  // nothing yet.
  const isHeld = !online || busy;
  const summary = joinParts([row.kind_label, row.subtitle, row.urgency_label]);
  return (
    <div className={styles.body}>
      {summary && <p className={styles.muted}>{summary}</p>}
      {error && (
        <Alert color="red" role="alert">
          {error}
        </Alert>
      )}
      <dl className={styles.facts}>
        <DetailRow term={translator.__('home_requested_by')} value={row.requester} />
        <DetailRow term={translator.__('home_asked_label')} value={requestedAtLabel(row.requested_at)} />
      </dl>
      <ApprovalDetailsList details={eachOf(row.details, toCardField)} amount={row.amount ?? null} />
      {row.blocked_reason && <p className={styles.blocked}>{row.blocked_reason}</p>}
      {step ? (
        <Confirmation {...props} step={step} />
      ) : (
        <div className={styles.buttons}>
          {row.can_approve && (
            <Button disabled={isHeld} onClick={() => onPress('approve')}>
              {approveButtonLabel(row)}
            </Button>
          )}
          {row.can_decline && (
            <Button variant="default" disabled={isHeld} onClick={() => onPress('reject')}>
              {declineButtonLabel(row)}
            </Button>
          )}
        </div>
      )}
    </div>
  );
}
