/*
 * Shows time off as a card: a line of balances, then the first pending request and the next
 * approved leave if they exist. Without any leave types there is no request button, and offline it
 * is disabled. Labels are built by small functions that share the date range and plural helpers
 * with other cards.
 */
import { Button } from '@mantine/core';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { TodayCard } from '../cards/TodayCard';
import type { TimeOff } from '../homeSchemas';
import { joinParts } from '../rules/todayLabels';
import { formatDateRange } from './formatDateRange';
import { pluralKey } from './weekLineText';
import styles from './you.module.css';

interface TimeOffCardProps {
  timeOff: TimeOff;
  online: boolean;
  onRequest: () => void;
}

const SHOWN_BALANCES = 2;

function balanceLabel({ name, available, unit }: TimeOff['balances'][number]): string {
  // Rounds to one decimal before the plural is chosen, so that the word fits the number shown:
  // 7.25 becomes 7.3, and 1.04 becomes 1 and gets the singular text.
  const count = Math.round(available * 10) / 10;
  return `${name} ${pluralKey(unit === 'hours' ? 'home_you_hours' : 'home_you_days', count)}`;
}

function pendingLabel({ start_date: start, end_date: end, approver_name: name }: TimeOff['pending'][number]): string {
  const dates = formatDateRange(start, end);
  return name
    ? translateFormat('home_you_pending', { dates, name })
    : translateFormat('home_you_pending_any', { dates });
}

export function TimeOffCard({ timeOff, online, onRequest }: TimeOffCardProps) {
  const { balances, pending, next_approved: next, types } = timeOff;
  // Only the first pending request is shown. With an empty list this is undefined, and the line is
  // left out.
  const [waiting] = pending;
  return (
    <TodayCard
      title={translator.__('home_you_time_off')}
      action={
        types.length > 0 && (
          <Button size="compact-sm" fz="xs" variant="default" disabled={!online} onClick={onRequest}>
            {translator.__('home_leave_request')}
          </Button>
        )
      }
    >
      <p className={styles.line}>{joinParts(balances.slice(0, SHOWN_BALANCES).map(balanceLabel))}</p>
      {waiting && <p className={styles.line}>{pendingLabel(waiting)}</p>}
      {next && (
        <p className={styles.line}>
          {translateFormat('home_you_next', { dates: formatDateRange(next.start_date, next.end_date) })}
        </p>
      )}
    </TodayCard>
  );
}
