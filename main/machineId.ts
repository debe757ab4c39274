import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { z } from 'zod';
import { stackOf } from './guarded';
import { hostLog } from './hostLog';
import { fromMainPage, handlePageRequest } from './ipc/pageMessages';

/**
 * True for a 32-bit app on 64-bit Windows. Windows then redirects the System32 folder, so REG.exe must be started
 * through "sysnative".
 */
export function isWindowsMixedArchInline(): boolean {
  return process.platform === 'win32' && process.arch === 'ia32' && Boolean(process.env.PROCESSOR_ARCHITEW6432);
}

/** Returns the computer's ID from the output of REG.exe. Null when there is none. */
function machineGuidOf(output: string): string | null {
  return output.split('REG_SZ')[1]?.replace(/\s+/g, '').toLowerCase() || null;
}

export function queryWindowsMachineGuid(): string | null {
  const systemFolder = process.env.SystemRoot || process.env.windir || 'C:\\Windows';
  const tool = join(systemFolder, isWindowsMixedArchInline() ? 'sysnative' : 'System32', 'REG.exe');
  const query = ['QUERY', 'HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Cryptography', '/v', 'MachineGuid'];
  return machineGuidOf(execFileSync(tool, query, { encoding: 'utf8', windowsHide: true }));
}

const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

function readWindowsId(): string {
  try {
    const registered = queryWindowsMachineGuid();
    if (registered) return registered;
  } catch {
    // If REG.exe is blocked, the ID is derived from the computer's name.
  }
  return sha256(process.env.COMPUTERNAME || 'unknown');
}

function readMacId(): string {
  const output = execFileSync('/usr/sbin/ioreg', ['-rd1', '-c', 'IOPlatformExpertDevice'], { encoding: 'utf8' });
  return /"IOPlatformUUID" = "([^"]+)"/.exec(output)?.[1]?.toLowerCase() ?? '';
}

function readLinuxId(): string {
  for (const file of ['/var/lib/dbus/machine-id', '/etc/machine-id']) {
    try {
      const id = readFileSync(file, 'utf8').trim().toLowerCase();
      if (id) return id;
    } catch {
      // If this file can't be read, the ID may be in the next one.
    }
  }
  return '';
}

/** Returns the ID of this computer. Empty when the system has none. */
export function getMachineIdSyncInline(): string {
  if (process.platform === 'win32') return readWindowsId();
  return process.platform === 'darwin' ? readMacId() : readLinuxId();
}

export function installMachineIdHandler(): void {
  handlePageRequest(
    'machineId:queryWindowsRegistry',
    z.tuple([]),
    () => {
      if (process.platform !== 'win32') return null;
      try {
        return queryWindowsMachineGuid();
      } catch (error) {
        hostLog.error(`[machineId:queryWindowsRegistry] ${stackOf(error)}`);
        return null;
      }
    },
    { from: fromMainPage },
  );
}
