import { useCallback, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch } from '../../../foundation/store/store';
import type { ReminderRow, SavedRow } from '../../../server/chatAdapters/records';
import { cancelReminderRowAsync, loadReminders, openReminderRow } from './reminderThunks';
import { SavedView } from './SavedView';
import { selectReminderList, selectSavedBusy, selectSavedList } from './savedSlice';
import { loadSavedView, openSavedRow, removeSavedRowAsync } from './savedThunks';

const AFTER_DUE_MS = 5000;
/** Milliseconds. A timer of more than about 24 days would fire at once, so later reminders get none. */
const LONGEST_WAIT_MS = 2_000_000_000;

/** Loads the reminders again after the next one is due, in case the server's event about it was lost. */
function useReminderRefresh(rows: readonly ReminderRow[]): void {
  const dispatch = useDispatch<AppDispatch>();
  const earliest = rows.find(({ remindAt }) => remindAt !== null)?.remindAt ?? null;
  useEffect(() => {
    if (earliest === null) return;
    const wait = Math.max(earliest - Date.now(), 0) + AFTER_DUE_MS;
    if (wait > LONGEST_WAIT_MS) return;
    const timer = setTimeout(() => void dispatch(loadReminders()), wait);
    return () => clearTimeout(timer);
  }, [dispatch, earliest]);
}

export function SavedViewContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const reminders = useSelector(selectReminderList);
  useReminderRefresh(reminders.rows);
  return (
    <SavedView
      reminders={reminders}
      saved={useSelector(selectSavedList)}
      busy={useSelector(selectSavedBusy)}
      onOpenReminder={useCallback((row: ReminderRow) => void dispatch(openReminderRow(row)), [dispatch])}
      onCancelReminder={useCallback((row: ReminderRow) => void dispatch(cancelReminderRowAsync(row)), [dispatch])}
      onOpenSaved={useCallback((row: SavedRow) => void dispatch(openSavedRow(row)), [dispatch])}
      onRemoveSaved={useCallback((row: SavedRow) => void dispatch(removeSavedRowAsync(row)), [dispatch])}
      onLoadMore={() => void dispatch(loadSavedView({ more: true }))}
      onRetry={() => {
        void dispatch(loadReminders());
        void dispatch(loadSavedView());
      }}
    />
  );
}
