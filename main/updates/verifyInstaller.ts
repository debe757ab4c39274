import { execFile, execFileSync } from 'node:child_process';
import { promisify } from 'node:util';
import { hostLog } from '../hostLog';

const LIMIT_MS = 20_000;

/**
 * The paths come by the environment: inside the command they could become one. A check that fails isn't an answer; an
 * installer that somebody has removed is one.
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
  // A newer PowerShell leaves its modules to the programs that it starts, and Windows' own can't load them.
  env: { ...process.env, PSModulePath: undefined, OWN_PROGRAM: process.execPath, NEW_PROGRAM: path },
  encoding: 'utf8' as const,
  timeout: LIMIT_MS,
  windowsHide: true,
});

function isTrusted(answer: string): boolean {
  if (answer.trim() === 'trusted') return true;
  hostLog.error('[autoUpdater] the installer is not signed by the publisher of this application — not started');
  return false;
}

function notRead(error: unknown): null {
  hostLog.error('[autoUpdater] the signature of the installer could not be read — not started', error);
  return null;
}

/**
 * Whether an installer carries a valid signature of the publisher of this application; null when that couldn't be found out.
 * Nothing else is ever started. It takes seconds, while people go on working.
 */
export async function verifyInstaller(path: string): Promise<boolean | null> {
  try {
    return isTrusted((await promisify(execFile)('powershell.exe', programArguments, optionsFor(path))).stdout);
  } catch (error) {
    return notRead(error);
  }
}

/** The same once all windows have gone, when nothing can be waited for any more. */
export function verifyInstallerAtEnd(path: string): boolean | null {
  try {
    return isTrusted(execFileSync('powershell.exe', programArguments, optionsFor(path)));
  } catch (error) {
    return notRead(error);
  }
}
