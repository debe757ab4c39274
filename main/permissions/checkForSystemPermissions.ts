/*
 * Logs the system's access status for the microphone and the camera, and requests access for a
 * device that isn't granted yet. Failures end up in the log, so the caller's promise still
 * resolves.
 */
import { systemPreferences } from 'electron';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';

const devices = { microphone: 'Microphone', camera: 'Camera' } as const;

/** Makes the system ask the user for access to the microphone and the camera. Doesn't wait for the user's decision. */
export async function checkForSystemPermissions(platform = process.platform): Promise<void> {
  if (platform === 'win32') return;
  try {
    for (const [device, name] of Object.entries(devices) as Array<['microphone' | 'camera', string]>) {
      const status = systemPreferences.getMediaAccessStatus(device);
      hostLog.info(`[checkForSystemPermissions] ${name} Access Permission: ${status}`);
      if (status === 'granted') continue;
      // The promise isn't awaited, so the loop goes on while the user decides. It needs its own
      // catch, because the surrounding try can't see a later rejection.
      systemPreferences
        .askForMediaAccess(device)
        .then((granted) =>
          hostLog.info(`[checkForSystemPermissions] ${name} Access Permission Is Granted : ${granted}`),
        )
        .catch((error) => hostLog.error(`[checkForSystemPermissions]: ${stackOf(error)}`));
    }
  } catch (error) {
    hostLog.error(`[checkForSystemPermissions] : ${stackOf(error)}`);
  }
}
