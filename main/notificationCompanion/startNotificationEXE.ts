import { spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { stackOf } from '../guarded';
import { hostLog } from '../hostLog';
import { appRoot } from '../startup/hostPaths';
import { ownPipeName } from './companionPipe';

function findNotificationExe(folders: string[] = [dirname(process.execPath), appRoot, process.cwd()]): string | null {
  const places = folders.map((folder) => join(folder, 'software', 'MessengerNotification.exe'));
  const found = places.find((path) => existsSync(path));
  if (!found) {
    hostLog.error(`[startNotificationEXE] MessengerNotification.exe not found; tried: ${places.join(' | ')}`);
  }
  return found ?? null;
}

/** Starts the program that shows toasts on Windows. It runs until the host sends it a QUIT message. */
export function startNotificationEXE(): void {
  if (process.platform !== 'win32') return;
  try {
    const program = findNotificationExe();
    if (!program) return;
    hostLog.info(`[EXE1 exepath1] : ${program}`);
    // Nothing reads the program's output. If it went to a pipe, the program would stop as soon as the pipe is full.
    const companion = spawn(program, [ownPipeName], { stdio: 'ignore' });
    companion.on('error', (error) => hostLog.error('[EXE2 error] : ', error));
    companion.on('exit', (code) => hostLog.info(`[EXE3 exit] : ${code}`));
  } catch (error) {
    hostLog.error(`[startNotificationEXE] : ${stackOf(error)}`);
  }
}
