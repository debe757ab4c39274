import { execFile } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { userInfo } from 'node:os';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { hostTranslator } from '../hostTranslator';

export interface BundleOwnership {
  /** Whether this person could put a new application here, but not change the one that is there. */
  needsRepair(): boolean;
  /** Hands the application to this person, with an administrator's password. */
  repair(): Promise<'repaired' | 'cancelled' | 'failed'>;
}

/** Names and paths reach the script as arguments and are quoted there: they can't become commands. */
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

/** For the application on macOS that this program was started from; none for any other program. */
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
          // What the system answers when the person closes the password dialog.
          if (error) resolve(/-128(?!\w)/.test(`${told} ${error.message}`) ? 'cancelled' : 'failed');
          else resolve(needsRepair() ? 'failed' : 'repaired');
        });
      }),
  };
}
