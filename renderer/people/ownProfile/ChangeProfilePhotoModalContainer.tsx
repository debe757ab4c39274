/*
 * Connects the photo dialog to the store: it passes in the user's own profile, or an empty object
 * while there is none, and turns the callbacks into dispatched actions. An upload by itself
 * doesn't close the dialog here.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { confirmDialogActions } from '../../foundation/dialogs/confirmDialogActions';
import type { AppDispatch } from '../../foundation/store/store';
import { toggleChangeProfilePicModal } from '../../modals/changeProfilePicModal';
import { uplaodProfilePicAsync } from '../profilePhoto';
import { ChangeProfilePhotoModal } from './ChangeProfilePhotoModal';
import { selectOwnProfile } from './selectOwnProfile';

export function ChangeProfilePhotoModalContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const person = useSelector(selectOwnProfile);
  useReturnFocus();
  const close = () => dispatch(toggleChangeProfilePicModal(false));
  return (
    <ChangeProfilePhotoModal
      person={person ?? {}}
      onUpload={(photo) => void dispatch(uplaodProfilePicAsync(photo))}
      onDelete={() => {
        // Closes this dialog before the confirmation opens, so that the two aren't stacked.
        close();
        dispatch(confirmDialogActions.openDeleteProfilePhotoDialog());
      }}
      onClose={close}
    />
  );
}
