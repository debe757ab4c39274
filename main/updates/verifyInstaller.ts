import { execFileSync } from 'node:child_process';
import { hostLog } from '../hostLog';

const LIMIT_MS = 20_000;

/** The paths come by the environment: inside the command they could become one. */
const command = [
  '$own = Get-AuthenticodeSignature -LiteralPath $env:OWN_PROGRAM',
  '$new = Get-AuthenticodeSignature -LiteralPath $env:NEW_PROGRAM',
  '$same = $own.SignerCertificate.Subject -eq $new.SignerCertificate.Subject',
  "if ($new.Status -eq 'Valid' -and $new.SignerCertificate -and $same) { 'trusted' }",
].join('; ');

type Run = typeof execFileSync;

/** Whether an installer carries a valid signature of the publisher of this application. Nothing else is ever started. */
export function verifyInstaller(path: string, run: Run = execFileSync): boolean {
  try {
    const answer = run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', command], {
      env: { ...process.env, OWN_PROGRAM: process.execPath, NEW_PROGRAM: path },
      encoding: 'utf8',
      timeout: LIMIT_MS,
      windowsHide: true,
    });
    if (String(answer).trim() === 'trusted') return true;
    hostLog.error('[autoUpdater] the installer is not signed by the publisher of this application — not started');
  } catch (error) {
    hostLog.error('[autoUpdater] the signature of the installer could not be read — not started', error);
  }
  return false;
}
