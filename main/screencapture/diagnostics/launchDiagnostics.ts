import { realpath } from 'node:fs/promises';
import { app } from 'electron';
import { screenPermissionStatus } from '../permissions';
import { runTool, TOOL_LIMIT } from './runTool';

/** From this version on, macOS may forget the access that a development run was given. */
const FIRST_UNRELIABLE_VERSION = 26;

/** Screen access belongs to the exact program that asked for it: this tells which one runs, and what started it. */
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
