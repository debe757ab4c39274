import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';
import type { Recording } from '../service/recorderRecords';
import { recordingWebUrl } from '../service/recorderService';

/**
 * Copies the recording's public link if there is one, or else the link to its page. Tells the user who can open the
 * link.
 */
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
