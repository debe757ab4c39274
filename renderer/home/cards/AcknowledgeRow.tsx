/*
 * Draws one row with an icon, a title, a line of details and, if the row has a link, a button for
 * it. It keeps no state: the caller supplies the time, the time zone and the `tabIndex`, and a
 * click hands the link back through `onOpen`.
 */
import { Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { AcknowledgeItem } from '../homeSchemas';
import { acknowledgeRowKey } from '../rules/rowKeys';
import { askedLabel, joinParts, rowIconClass } from '../rules/todayLabels';
import { RowLead } from './RowLead';
import styles from './rows.module.css';
import { TodayRow } from './TodayRow';

interface AcknowledgeRowProps {
  row: AcknowledgeItem;
  zone: string | null;
  now: number;
  tabIndex: 0 | -1;
  onOpen: (address: string) => void;
}

/** A row with something that the user has to acknowledge, sign, see or claim. The button opens it. */
export function AcknowledgeRow({ row, zone, now, tabIndex, onOpen }: AcknowledgeRowProps) {
  // A constant keeps its type after the check below, so the click handler can pass it on as a link
  // that exists.
  const { url } = row;
  // Without a truthy `overdue`, this is that falsy value and not a label.
  const overdue = row.overdue && translator.__('home_overdue');
  return (
    <TodayRow
      rowKey={acknowledgeRowKey(row)}
      name={row.title}
      tabIndex={tabIndex}
      lead={<RowLead icon={rowIconClass(row.icon, 'file-lines')} />}
      buttons={
        url && (
          <Button size="xs" variant="default" onClick={() => onOpen(url)}>
            {row.open_label || translator.__('chat_card_open')}
          </Button>
        )
      }
    >
      <span className={styles.title}>{row.title}</span>
      <p className={styles.note}>{joinParts([row.kind_label, overdue, askedLabel(row.asked_at, zone, now)])}</p>
    </TodayRow>
  );
}
