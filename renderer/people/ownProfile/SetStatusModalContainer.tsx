/*
 * Connects the status dialog to the store. The user's own status, the saving state and the error
 * come in through selectors, and the dialog's callbacks go out as dispatched actions. Saving and
 * clearing are not awaited, so the dialog learns of their progress from the selected state.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch } from '../../foundation/store/store';
import { clearOwnStatusAsync, closeStatusDialog, setOwnStatusAsync } from '../status/ownStatus';
import { selectOwnStatus, selectStatusDialog } from '../status/statusSelectors';
import { SetStatusModal } from './SetStatusModal';

export function SetStatusModalContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const { saving, error } = useSelector(selectStatusDialog);
  const own = useSelector(selectOwnStatus);
  useReturnFocus();
  return (
    <SetStatusModal
      saving={saving}
      error={error}
      own={own}
      onSave={(status) => void dispatch(setOwnStatusAsync(status))}
      onClear={() => void dispatch(clearOwnStatusAsync())}
      onClose={() => dispatch(closeStatusDialog())}
    />
  );
}
