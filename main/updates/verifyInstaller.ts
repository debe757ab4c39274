import { execFile, execFileSync } from 'node:child_process';
import { promisify } from 'node:util';
import { hostLog } from '../hostLog';

const LIMIT_MS = 20_000;

/**
 * PowerShell script that compares the publishers of the app and the installer. Both paths are passed as environment
 * variables, so that they can't be executed as part of the script.
 */
const command = [
  "$ErrorActionPreference = 'Stop'",
  '$own = Get-AuthenticodeSignature -LiteralPath $env:OWN_PROGRAM',
  '$new = Get-AuthenticodeSignature -LiteralPath $env:NEW_PROGRAM -ErrorAction SilentlyContinue',
  '$same = $own.SignerCertificate.Subject -eq $new.SignerCertificate.Subject',
  "if ($new.Status -eq 'Valid' -and $new.SignerCertificate -and $same) { 'trusted' }",
].join('; ');
const programArguments = ['-NoProfile', '-NonInteractive', '-Command', command];

const optionsFor = (path: string) => ({
  // A newer PowerShell passes the path of its own modules to child processes in `PSModulePath`. Windows PowerShell
  // can't load these modules, so the variable is removed.
  env: { ...process.env, PSModulePath: undefined, OWN_PROGRAM: process.execPath, NEW_PROGRAM: path },
  encoding: 'utf8' as const,
  timeout: LIMIT_MS,
  windowsHide: true,
});

function isTrusted(output: string): boolean {
  if (output.trim() === 'trusted') return true;
  hostLog.error('[autoUpdater] the installer is not signed by the publisher of this application — not started');
  return false;
}

function notRead(error: unknown): null {
  hostLog.error('[autoUpdater] the signature of the installer could not be read — not started', error);
  return null;
}

/**
 * Returns true when the installer is signed by the publisher of this app. Null when the signature can't be checked.
 * Start the installer only when the result is true.
 */
export async function verifyInstaller(path: string): Promise<boolean | null> {
  try {
    return isTrusted((await promisify(execFile)('powershell.exe', programArguments, optionsFor(path))).stdout);
  } catch (error) {
    return notRead(error);
  }
}

/**
 * Does the same as `verifyInstaller`, but blocks the app. It is needed at the end of a quit, when the app no longer
 * waits for promises.
 */
export function verifyInstallerSync(path: string): boolean | null {
  try {
    return isTrusted(execFileSync('powershell.exe', programArguments, optionsFor(path)));
  } catch (error) {
    return notRead(error);
  }
}
