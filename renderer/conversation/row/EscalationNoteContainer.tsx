/*
 * Connects the escalation note of a message to the store. Changing the backup opens a dialog that
 * starts from the current note, while removing it is dispatched directly with the backup's name.
 */
import { useDispatch, useSelector } from 'react-redux';
import { openBackupDialogForMessage, removeBackupAsync } from '../../composer/backup/backupActions';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Escalation } from '../../server/chatAdapters/records';
import type { MessageAddress } from '../reading/markUnreadAsync';
import { EscalationNote } from './parts/EscalationNote';

interface EscalationNoteContainerProps {
  note: Escalation;
  chatId: string;
  address: MessageAddress;
}

export function EscalationNoteContainer({ note, chatId, address }: EscalationNoteContainerProps) {
  const dispatch = useDispatch<AppDispatch>();
  // The list holds the server IDs of messages, so only the note of the affected message is shown
  // as busy.
  const busy = useSelector(({ composer }: RootState) => composer.escalationBusy.includes(address.serverId));
  return (
    <EscalationNote
      note={note}
      busy={busy}
      align="end"
      onChange={() => dispatch(openBackupDialogForMessage({ ...address, chatId, note }))}
      onRemove={() => dispatch(removeBackupAsync({ ...address, name: note.backupName ?? '' }))}
    />
  );
}
