/*
 * Connects the group dialog to the store. The dialog state decides whether it is open and in which
 * mode, while the name is looked up in the list of groups. Cancelling and submitting are
 * dispatched back as thunks.
 */
import { useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { RoomGroupDialog } from './RoomGroupDialog';
import { closeRoomGroupDialog, saveRoomGroupDialogAsync } from './roomGroupDialogThunks';
import { ROOM_GROUP_NAME_MAX, type RoomGroupDialogState, selectRoomGroups } from './roomGroupsSlice';

export function RoomGroupDialogContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const dialog = useSelector((state: RootState) => state.roomGroups.dialog);
  const groups = useSelector(selectRoomGroups);
  const groupId = dialog && dialog.mode !== 'create' ? dialog.groupId : null;
  // Empty when creating, when no dialog is open, or when the group is no longer in the list.
  const name = groups.find(({ id }) => id === groupId)?.name ?? '';
  // Keeps the last texts of the dialog, so that they don't vanish while the dialog fades out.
  const shown = useRef<{ mode: RoomGroupDialogState['mode']; name: string }>({ mode: 'create', name: '' });
  // Must run before the props are spread below. Once `dialog` is null, `name` is already empty, so
  // writing then would blank the title.
  if (dialog) shown.current = { mode: dialog.mode, name };
  return (
    <RoomGroupDialog
      {...shown.current}
      isOpen={dialog !== null}
      maxLength={ROOM_GROUP_NAME_MAX}
      saving={dialog?.saving ?? false}
      error={dialog?.error ?? null}
      onCancel={() => dispatch(closeRoomGroupDialog())}
      onSubmit={(text) => void dispatch(saveRoomGroupDialogAsync(text))}
    />
  );
}
