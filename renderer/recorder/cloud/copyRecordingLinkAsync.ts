/*
 * Chooses the link that reaches the most people, copies it, and shows a toast that tells the user
 * who can open it. A failed copy is logged and shown as an error.
 */
import { log } from '../../foundation/log/log';
import type { AppThunk } from '../../foundation/store/store';
import { copyToClipboard } from '../../foundation/utils/copyToClipboard';
import { showToast } from '../../foundation/utils/showToast';
import type { Recording } from '../service/recorderRecords';
import { recordingWebUrl } from '../service/recorderService';

/**
 * Copies the recording's public link. Without one, copies the link to the recording's page on the company's website.
 */
export const copyRecordingLinkAsync =
  ({ id, visibility, public_url, web_url }: Recording): AppThunk<Promise<void>> =>
  async () => {
    // An empty or missing `public_url` becomes undefined here, so that `??` goes on to the page's
    // address.
    const openAddress = (visibility === 'anyone' && public_url) || undefined;
    const address = openAddress ?? (web_url || recordingWebUrl(id));
    if (!address) return;
    try {
      await copyToClipboard(address);
      // A recording for anyone that has no public link gets the general wording.
      const reach = visibility === 'private' ? 'recorder_link_copied_private' : 'recorder_link_copied';
      showToast(openAddress ? 'recorder_link_copied_public' : reach, 'success');
    } catch (failure) {
      log.error('[recorder/copyLink]', failure);
      showToast('something_went_wrong', 'error');
    }
  };
