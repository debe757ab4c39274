import type { AppThunk } from '../foundation/store/store';
import { showToast } from '../foundation/utils/showToast';

/** No server takes a photo away yet. */
export const deleteProfilePicAsync = (): AppThunk<Promise<void>> => async () => {
  showToast('feature_not_available', 'error');
};
