import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';
import type { AppThunk } from '../../../foundation/store/store';
import { readMeetingPromptCorner } from '../../preferences/meetingPromptCorner';
import { selectNotepadPreferences } from '../../selectors/captureSelectors';

/** Sends the user's settings for recording calls to the host. */
export const pushAutoCaptureAsync = (): AppThunk<Promise<void>> => async (_dispatch, getState) => {
  const preferences = selectNotepadPreferences(getState());
  const wished = preferences?.auto_capture;
  const mode = wished === 'off' || wished === 'auto' ? wished : 'prompt';
  const [language = ''] = (preferences?.default_language ?? '').toLowerCase().split('-');
  const corner = readMeetingPromptCorner();
  log.info(`[zozuri/autoCapture] pushing mode=${mode} language=${language || '(default)'} toastCorner=${corner}`);
  try {
    platform.ipc.send('zozuri:setAutoCapture', mode);
    // Without a language, the host uses its default. Otherwise, it would keep the one of the previous user.
    if (preferences) platform.ipc.send('zozuri:setLanguage', language);
    platform.ipc.send('zozuri:setToastCorner', corner);
  } catch (failure) {
    log.warn('[zozuri/autoCapture] push failed', failure);
  }
};
