import { setTimeout as wait } from 'node:timers/promises';
import { app, dialog, shell, systemPreferences } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import type { LibraryLog } from '../libraryLog';
import { isPermissionDenied } from './audioTap';
import type { PermissionNeeded } from './captureOptions';

const SETTINGS = 'x-apple.systempreferences:com.apple.preference.security?Privacy_Microphone';
const LOOK_EVERY_MS = 1000;
const LONGEST_WAIT_MS = 15_000;

interface Options {
  log: LibraryLog;
  /**
   * Called when the app isn't allowed to use the microphone. Without this function, a dialog asks the user to allow it.
   */
  onPermissionNeeded?: (event: PermissionNeeded) => void;
  notify: (text: string) => void;
}

/**
 * Asks the user for the permission to use the microphone, which macOS requires. If the user refuses, the capture begins
 * anyway, because it can still record the other participants.
 */
export async function checkMicrophonePermission({ log, onPermissionNeeded, notify }: Options): Promise<void> {
  try {
    let status = systemPreferences.getMediaAccessStatus('microphone');
    log.info(`[zozuri] microphone permission: ${status}`);
    if (status === 'not-determined') {
      status = (await systemPreferences.askForMediaAccess('microphone')) ? 'granted' : 'denied';
    }
    if (!isPermissionDenied(status)) return;
    if (onPermissionNeeded) onPermissionNeeded({ permission: 'microphone', status });
    else if (!(await askPerson())) {
      notify('⚠ Microphone permission is disabled. Enable it in System Settings > Privacy & Security > Microphone.');
    }
  } catch (error) {
    log.error(`[zozuri] microphone permission check failed: ${messageOf(error)}`);
  }
}

/** Asks the user to allow the microphone in the system's settings. Returns true when the user has done so. */
async function askPerson(): Promise<boolean> {
  const name = app.getName();
  const { response } = await dialog.showMessageBox({
    type: 'warning',
    title: 'Microphone Permission Required',
    message: `${name} needs microphone access to transcribe your calls.`,
    detail: [
      'The microphone is currently disabled for this app.',
      '1. Click "Open System Settings" below.',
      `2. Find ${name} in the list.`,
      '3. Toggle the switch on.',
      'The app will check again after you enable it.',
    ].join('\n'),
    buttons: ['Open System Settings', 'Later'],
    defaultId: 0,
    cancelId: 1,
  });
  if (response !== 0) return false;
  await shell.openExternal(SETTINGS);
  for (let waited = 0; waited < LONGEST_WAIT_MS; waited += LOOK_EVERY_MS) {
    await wait(LOOK_EVERY_MS);
    if (systemPreferences.getMediaAccessStatus('microphone') === 'granted') return true;
  }
  return false;
}
