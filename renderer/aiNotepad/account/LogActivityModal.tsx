/*
 * Lets the user pick a customer account and logs the note as an activity on it. The note's linked
 * account is selected at the start and is added to the known accounts if needed, so the usual
 * choice takes one click. A successful log closes the dialog; otherwise it stays open with the
 * selection kept for another try.
 */
import { useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { selectZedavCs } from '../selectors/permissionSelectors';
import { sameAccount } from './AccountChoice';
import { logMeetingActivityAsync } from './accountThunks';
import { LogActivityModalView } from './LogActivityModalView';
import { useAccountSearch } from './useAccountSearch';
import { useOpenCount } from './useOpenCount';

interface LogActivityModalProps {
  meetingId: Id;
  isOpen: boolean;
  onClose: () => void;
}

function OfNote({ meetingId, isOpen, onClose }: LogActivityModalProps) {
  const dispatch: AppDispatch = useDispatch();
  const linked = useSelector((state: RootState) => selectMeetingById(state, meetingId)?.account ?? null);
  const { accounts } = useSelector(selectZedavCs);
  // With accounts 1 and 2 and a link to 9, the list becomes 9, 1, 2; with a link to 1 it stays as
  // it is. Without this, the selected account could be absent from the rows. The memo keeps the
  // same array between renders until the accounts or the link change.
  const known = useMemo(
    () => (linked && !accounts.some(({ id }) => sameAccount(id, linked.id)) ? [linked, ...accounts] : accounts),
    [accounts, linked],
  );
  const search = useAccountSearch(known, '[LogActivityModal/search]');
  const [selectedId, setSelectedId] = useState<Id | null>(linked?.id ?? null);
  const [isBusy, setBusy] = useState(false);

  async function logActivity(): Promise<void> {
    // Covers calls that arrive without a selection or during a running request, so that one
    // activity is not logged twice.
    if (selectedId === null || isBusy) return;
    setBusy(true);
    const isDone = await dispatch(logMeetingActivityAsync(meetingId, selectedId));
    setBusy(false);
    if (isDone) onClose();
  }

  return (
    <LogActivityModalView
      isOpen={isOpen}
      query={search.query}
      onQueryChange={search.setQuery}
      accounts={search.accounts}
      searching={search.isSearching}
      searchFailed={search.hasFailed}
      selectedId={selectedId}
      onSelect={setSelectedId}
      linkedAccountId={linked?.id ?? null}
      busy={isBusy}
      onLog={() => void logActivity()}
      onClose={onClose}
    />
  );
}

/** Dialog that logs a note as an activity on a customer account. Its state is reset each time it opens. */
export const LogActivityModal = (props: LogActivityModalProps) => (
  <OfNote key={useOpenCount(props.isOpen)} {...props} />
);
