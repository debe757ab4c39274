import { execFile } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { userInfo } from 'node:os';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { hostTranslator } from '../hostTranslator';

export interface BundleOwnership {
  /**
   * True when this user can write to the folder that contains the app, but not to the app itself. An update then needs
   * an administrator's password.
   */
  needsRepair(): boolean;
  /** Makes this user the owner of the app. macOS asks for an administrator's password. */
  repair(): Promise<'repaired' | 'cancelled' | 'failed'>;
}

/**
 * An AppleScript that changes the owner of the app. The user's name and the path are quoted arguments, so they can't be
 * executed as commands.
 */
const script = [
  'on run argv',
  'set who to quoted form of (item 1 of argv & ":admin")',
  'set what to quoted form of item 2 of argv',
  'do shell script "/usr/sbin/chown -R " & who & " " & what & " && /bin/chmod -R g+w " & what with prompt (item 3 of argv) with administrator privileges',
  'end run',
];

function canWrite(path: string): boolean {
  try {
    accessSync(path, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/**
 * Returns functions that check and change the owner of the app. Null on other systems than macOS, and in development.
 */
export function findBundleOwnership(executable = process.execPath): BundleOwnership | null {
  const end = executable.indexOf('.app/Contents/MacOS/');
  if (process.platform !== 'darwin' || !app.isPackaged || end < 0) return null;
  const bundle = executable.slice(0, end + '.app'.length);
  const needsRepair = () => canWrite(dirname(bundle)) && !(canWrite(bundle) && canWrite(join(bundle, 'Contents')));
  const parts = [userInfo().username, bundle, hostTranslator.__('update_admin_prompt')];
  return {
    needsRepair,
    repair: () =>
      new Promise((resolve) => {
        execFile('/usr/bin/osascript', [...script.flatMap((line) => ['-e', line]), ...parts], (error, _out, told) => {
          // macOS returns the error code -128 when the user closes the password dialog.
          if (error) resolve(/-128(?!\w)/.test(`${told} ${error.message}`) ? 'cancelled' : 'failed');
          else resolve(needsRepair() ? 'failed' : 'repaired');
        });
      }),
  };
}
