/*
 * Uploads a profile photo for the signed-in user and stores the address that the server returns.
 * The account is noted before the upload and compared afterwards, so a late result neither shows a
 * message nor changes data once somebody else has signed in. Deleting only shows an error and
 * closes the same dialog.
 */
import { selectAccountKey } from '../auth/authSelectors';
import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';
import { toggleChangeProfilePicModal } from '../modals/changeProfilePicModal';
import { addUpdatePeopleData } from './addUpdatePeopleData';
import { uploadProfilePhoto } from './uploadProfilePhoto';

export const uplaodProfilePicAsync =
  (file: File): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    dispatch(toggleChangeProfilePicModal(false));
    const { auth, peopleData } = getState();
    const id = Number(auth.currentUserId);
    const name = peopleData.peopleById.get(id)?.name ?? auth.currentUserName;
    const account = selectAccountKey(getState());
    // Without the check for null, two missing accounts would count as the same user.
    const isSignedIn = () => account !== null && selectAccountKey(getState()) === account;
    try {
      const photo = await uploadProfilePhoto({
        file,
        person: { id, name },
        sessionId: auth.sessionId ?? '',
        namespace: auth.conf.docServerNamespace,
      });
      if (!isSignedIn()) return;
      showToast('profile_photo_changed_successfully', 'success');
      // The upload can succeed without returning an address. The success message is then shown,
      // but the old photo stays.
      if (!photo) return;
      dispatch(addUpdatePeopleData({ id, originalProfilePhoto: photo, photo, hasDefaultImage: false }, false));
    } catch (failure) {
      if (isSignedIn()) showToast((failure as Error).message, 'error');
    }
  };

/** Shows an error, because the server can't delete a profile photo yet. */
export const deleteProfilePicAsync = (): AppThunk<Promise<void>> => async (dispatch) => {
  showToast('feature_not_available', 'error');
  dispatch(toggleChangeProfilePicModal(false));
};
