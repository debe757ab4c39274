import { realpath } from 'node:fs/promises';
import { app } from 'electron';
import { screenPermissionStatus } from '../permissions';
import { runTool, TOOL_LIMIT } from './runTool';

/** From this version of macOS on, development builds may lose their access to the screen. */
const FIRST_UNRELIABLE_VERSION = 26;

/**
 * Describes the running program and its parent process. This helps to explain missing access to the screen, because
 * macOS grants it to one exact program.
 */
export async function launchDiagnostics(platform = process.platform) {
  const isMac = platform === 'darwin';
  const [execPathResolved, parentCommand, version] = await Promise.all([
    realpath(process.execPath).catch(() => null),
    isMac ? runTool('/bin/ps', ['-p', String(process.ppid), '-o', 'comm='], { timeout: TOOL_LIMIT }) : null,
    isMac ? runTool('/usr/bin/sw_vers', ['-productVersion']) : null,
  ]);
  return {
    isPackaged: app.isPackaged,
    execPath: process.execPath,
    execPathResolved,
    appName: app.getName(),
    ppid: process.ppid,
    parentCommand,
    termProgram: process.env.TERM_PROGRAM ?? null,
    screenMediaAccessStatus: isMac ? screenPermissionStatus() : 'granted',
    macOSProductVersion: version,
    macOSScreenCaptureDevUnreliable: isMac && !app.isPackaged && isUnreliable(version),
  };
}

export const isUnreliable = (version: string | null): boolean =>
  version !== null && Number(version.split('.')[0]) >= FIRST_UNRELIABLE_VERSION;
