/*
 * Draws one request with the person who asked, its details and the buttons that fit the user's
 * rights. `RequestRow` decides whether there is a button area at all, and `DecisionButtons`
 * chooses between decision buttons and a plain link. Nothing is decided here: a click only reports
 * a verdict, and the parent sends it and controls `online` and `busy`.
 */
import { Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { Verdict } from '../actions/todayActions';
import type { DecisionRequest } from '../homeSchemas';
import { requestRowKey } from '../rules/rowKeys';
import { approveButtonLabel, askedLabel, declineButtonLabel, joinParts, rowIconClass } from '../rules/todayLabels';
import { RowLead } from './RowLead';
import { RowTitleButton } from './rowPieces';
import styles from './rows.module.css';
import { TodayRow } from './TodayRow';

interface RequestRowProps {
  row: DecisionRequest;
  zone: string | null;
  now: number;
  online: boolean;
  busy: boolean;
  /**
   * 0 marks the current row. It also decides which approve button is filled.
   */
  tabIndex: 0 | -1;
  onDetails: () => void;
  onDecide: (verdict: Verdict) => void;
  onOpen: () => void;
}

function DecisionButtons({ row, online, busy, tabIndex, onDecide, onOpen }: RequestRowProps) {
  // Holds back decisions only. The link button below stays usable while offline or busy.
  const isHeld = !online || busy;
  // A user with at least one of the two rights gets only the matching decision buttons, even if
  // the request has a link. With `can_decline` alone, for example, there is a single button that
  // reports "reject".
  if (!row.can_approve && !row.can_decline) {
    // Without any right to decide, the link is the only thing left to offer, and without a link
    // there is no button.
    return row.url ? (
      <Button size="xs" variant="default" onClick={onOpen}>
        {row.deep_link_label || translator.__('chat_card_open')}
      </Button>
    ) : null;
  }
  return (
    <>
      {row.can_decline && (
        <Button size="xs" variant="default" disabled={isHeld} onClick={() => onDecide('reject')}>
          {declineButtonLabel(row)}
        </Button>
      )}
      {row.can_approve && (
        // The button in the current row is filled, because the A key approves this request.
        <Button
          size="xs"
          variant={tabIndex === 0 ? 'filled' : 'light'}
          disabled={isHeld}
          onClick={() => onDecide('approve')}
        >
          {approveButtonLabel(row)}
        </Button>
      )}
    </>
  );
}

export function RequestRow(props: RequestRowProps) {
  const { row, zone, now, tabIndex, onDetails } = props;
  const { requester, requester_photo: photo, icon, blocked_reason: blockedReason } = row;
  // Has to cover the same cases as `DecisionButtons`. An element counts as true even if it renders
  // nothing, so without this check `TodayRow` would add an empty button area.
  const hasButtons = row.can_approve || row.can_decline || Boolean(row.url);
  return (
    <TodayRow
      rowKey={requestRowKey(row)}
      name={row.title}
      tabIndex={tabIndex}
      lead={<RowLead name={requester} photo={photo} icon={rowIconClass(icon, 'circle-check')} />}
      buttons={hasButtons && <DecisionButtons {...props} />}
    >
      <RowTitleButton row={row} onDetails={onDetails} />
      <p className={styles.note}>
        {joinParts([row.kind_label, row.subtitle, row.urgency_label, askedLabel(row.requested_at, zone, now)])}
      </p>
      {blockedReason && <p className={`${styles.note} ${styles.blocked}`}>{blockedReason}</p>}
    </TodayRow>
  );
}
