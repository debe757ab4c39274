import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';
import type { Recording } from '../service/recorderRecords';
import { recordingWebUrl } from '../service/recorderService';

/** Copies the link that the most people can open, and says who they are. */
export const copyRecordingLinkAsync =
  ({ id, visibility, public_url, web_url }: Recording): AppThunk<Promise<void>> =>
  async () => {
    const openAddress = (visibility === 'anyone' && public_url) || undefined;
    const address = openAddress ?? (web_url || recordingWebUrl(id));
    if (!address) return;
    try {
      await copyToClipboard(address);
      const reach = visibility === 'private' ? 'recorder_link_copied_private' : 'recorder_link_copied';
      showToast(openAddress ? 'recorder_link_copied_public' : reach, 'success');
    } catch (failure) {
      log.error('[recorder/copyLink]', failure);
      showToast('something_went_wrong', 'error');
    }
  };
