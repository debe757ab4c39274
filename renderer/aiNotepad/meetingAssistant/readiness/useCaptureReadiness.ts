import { useCallback, useEffect, useState } from 'react';
import type { CaptureReadiness } from '../../../../common/zozuri/zozuriRecords';
import { log } from '../../../foundation/log/log';
import { platform } from '../../../foundation/platform/platform';

/** Used when the host can't read the permissions. The system then asks for them when a recording begins. */
const defaultCaptureReadiness: CaptureReadiness = {
  platform: 'linux',
  microphone: 'unknown',
  screen: null,
  canTranscribe: true,
  hasModel: false,
};

async function readReadiness(): Promise<CaptureReadiness> {
  try {
    return (await platform.zozuri.getCaptureReadiness()) ?? defaultCaptureReadiness;
  } catch (failure) {
    log.warn('[ReadyToTakeNotes] the permissions could not be read', failure);
    return defaultCaptureReadiness;
  }
}

/**
 * Returns the app's permissions to record, or null until they are known. They are read again when the window gets the
 * focus, because the user may have changed them in the system settings.
 */
export function useCaptureReadiness(isWanted: boolean) {
  const [readiness, setReadiness] = useState<CaptureReadiness | null>(null);
  const read = useCallback(async () => setReadiness(await readReadiness()), []);
  useEffect(() => {
    if (!isWanted) return;
    void read();
    const readAgain = () => void read();
    addEventListener('focus', readAgain);
    return () => removeEventListener('focus', readAgain);
  }, [isWanted, read]);
  return { readiness, read };
}
