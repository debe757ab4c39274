import { z } from 'zod';
import { hostLog } from '../hostLog';
import { handlePageRequest, onPageMessage } from '../ipc/pageMessages';

/**
 * The meeting assistant has replaced the old `audioCapture` requests. These responses tell the page that such requests
 * are no longer supported.
 */
const responses = {
  'audioCapture:getStatus': {
    supported: false,
    permission: 'unsupported',
    meetingDetected: false,
    detectedApp: null,
  },
  'audioCapture:requestPermission': 'denied',
  'audioCapture:start': { ok: false },
  'audioCapture:stop': { ok: false, durationSec: 0 },
};

export function installAudioCaptureHandlers(): void {
  const anything = z.tuple([z.unknown()]);
  const note = (channel: string) => hostLog.debug(`[audioCapture] ${channel}`);
  for (const [channel, response] of Object.entries(responses)) {
    handlePageRequest(channel, anything, () => {
      note(channel);
      return response;
    });
  }
  onPageMessage('audioCapture:openLiveNote', anything, () => note('audioCapture:openLiveNote'));
}
