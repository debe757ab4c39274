/*
 * Shows in a dialog who has read a message and who hasn't yet. Opening the dialog dispatches a
 * fetch, and the loading, error and report values are read from the same part of the store as the
 * open flag, so the components keep no state of their own. A finished report is split into two
 * lists that share one row component.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { whenLabel } from '../../foundation/dates/whenLabels';
import { Dialog } from '../../foundation/dialogs/Dialog';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { AckPerson, AckReport } from '../../server/chatAdapters/records';
import { readReceiptReportActions } from './readReceiptReportActions';
import styles from './receipts.module.css';

interface RowProps {
  person: AckPerson;
  /** When the message was written. For people who have read it on the same day, only the time is shown. */
  messageAt?: number | null;
}

/**
 * The time appears only if `ackedAt` is set. A missing `messageAt` is passed on as undefined,
 * never as null.
 */
function ReadReceiptReportRow({ person: { name, avatarUrl, ackedAt }, messageAt }: RowProps) {
  return (
    <li className={styles.row}>
      <ProfileImageContainer name={name} photo={avatarUrl} defaultImage={!avatarUrl} svgSize={32} />
      <span className={styles.name} title={name}>
        <bdi>{name}</bdi>
      </span>
      {ackedAt && <span className={styles.muted}>{whenLabel('chat_read_when', ackedAt, messageAt ?? undefined)}</span>}
    </li>
  );
}

/**
 * The total is the sum of both lists: with 3 people in `acknowledged` and 2 in `pending`, the
 * count reads 3 of 5. The second heading and list are left out when nobody is pending. Pending
 * people get `ackedAt: null`, so their rows show no time whatever their record contains.
 */
function Report({ report, messageAt }: { report: AckReport; messageAt: number | null }) {
  const { acknowledged, pending } = report;
  const total = acknowledged.length + pending.length;
  return (
    <>
      <p className={styles.count}>{translateFormat('read_by_count', { read: acknowledged.length, total })}</p>
      {total === 0 && <p className={styles.muted}>{translator.__('no_reads_yet')}</p>}
      <ul className={styles.list}>
        {acknowledged.map((person) => (
          <ReadReceiptReportRow key={person.id} person={person} messageAt={messageAt} />
        ))}
      </ul>
      {pending.length > 0 && (
        <>
          <h3 className={styles.heading}>{`${translator.__('yet_to_read')} (${pending.length})`}</h3>
          <ul className={styles.list}>
            {pending.map((person) => (
              <ReadReceiptReportRow key={person.id} person={{ ...person, ackedAt: null }} />
            ))}
          </ul>
        </>
      )}
    </>
  );
}

export function ReadReceiptReportModal() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const dialog = useSelector(({ modals }: RootState) => modals.readReceiptReportModal);
  const { isOpenReadReceiptReportModal: isOpen, loading, error, report, messageAt } = dialog;
  // Runs whenever the dialog changes from closed to open, so reopening it fetches the report
  // again. Nothing is fetched while it is closed.
  useEffect(() => {
    if (isOpen) void dispatch(readReceiptReportActions.fetchReportAsync());
  }, [dispatch, isOpen]);
  // The report is shown only when nothing is loading and no error is set. A report left in the
  // store from an earlier opening therefore can't appear beside either placeholder.
  return (
    <Dialog
      opened={isOpen}
      isPassing
      onClose={() => dispatch(readReceiptReportActions.toggle(false))}
      title={translator.__('read_report')}
    >
      {loading && <ListPlaceholder state="loading" />}
      {error && <ListPlaceholder state="failed" />}
      {!loading && !error && report && <Report report={report} messageAt={messageAt} />}
    </Dialog>
  );
}
