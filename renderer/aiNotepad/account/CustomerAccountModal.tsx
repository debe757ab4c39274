/*
 * Connects the account dialog of one note to the store: it reads the linked account and the user's
 * permissions, holds the selection and the progress, and dispatches the link and unlink thunks.
 * Both changes go through one function that blocks a second change and closes the dialog on
 * success. The exported component counts openings and uses the count as a key, so a new opening
 * mounts fresh state.
 */
import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { selectCanLinkAccount, selectCanUnlinkAccount, selectZedavCs } from '../selectors/permissionSelectors';
import { linkMeetingAccountAsync, unlinkMeetingAccountAsync } from './accountThunks';
import { CustomerAccountModalView } from './CustomerAccountModalView';
import { useAccountSearch } from './useAccountSearch';
import { useOpenCount } from './useOpenCount';

interface CustomerAccountModalProps {
  meetingId: Id;
  isOpen: boolean;
  onClose: () => void;
}

function OfNote({ meetingId, isOpen, onClose }: CustomerAccountModalProps) {
  const dispatch: AppDispatch = useDispatch();
  const linked = useSelector((state: RootState) => selectMeetingById(state, meetingId)?.account ?? null);
  const canLink = useSelector((state: RootState) => selectCanLinkAccount(state, meetingId));
  const canUnlink = useSelector((state: RootState) => selectCanUnlinkAccount(state, meetingId));
  const search = useAccountSearch(useSelector(selectZedavCs).accounts, '[CustomerAccountModal/search]');
  // The linked account is read as the selection just once, at mount. A later change of the link in
  // the store does not move the user's selection.
  const [selectedId, setSelectedId] = useState<Id | null>(linked?.id ?? null);
  const [isBusy, setBusy] = useState(false);
  const [isConfirming, setConfirming] = useState(false);

  // The change must report failure by resolving to false. A rejection would skip the lines that
  // reset the state and leave the dialog busy. After a failure the dialog stays open and the
  // unlink question is withdrawn, so the user has to ask for it again.
  async function run(change: () => Promise<boolean>): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    const isDone = await change();
    setBusy(false);
    setConfirming(false);
    if (isDone) onClose();
  }

  return (
    <CustomerAccountModalView
      isOpen={isOpen}
      linkedAccount={linked}
      canLink={canLink}
      canUnlink={canUnlink}
      query={search.query}
      onQueryChange={search.setQuery}
      accounts={search.accounts}
      searching={search.isSearching}
      searchFailed={search.hasFailed}
      selectedId={selectedId}
      onSelect={setSelectedId}
      busy={isBusy}
      confirmingUnlink={isConfirming}
      onLink={() => selectedId !== null && void run(() => dispatch(linkMeetingAccountAsync(meetingId, selectedId)))}
      onRequestUnlink={() => setConfirming(true)}
      onConfirmUnlink={() => void run(() => dispatch(unlinkMeetingAccountAsync(meetingId)))}
      onCancelUnlink={() => setConfirming(false)}
      onClose={onClose}
    />
  );
}

/** Dialog that links a note to a customer account. Its state is reset each time it opens. */
export const CustomerAccountModal = (props: CustomerAccountModalProps) => (
  <OfNote key={useOpenCount(props.isOpen)} {...props} />
);
