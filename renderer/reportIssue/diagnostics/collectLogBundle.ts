import { redactSecrets } from '../../../common/redactSecrets';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { reportLogFileName } from '../reportHelpers';
import { diagnosticsByteLimit } from '../reportTables';
import { askHost, bytesOf } from './askHost';

async function hostLogs(): Promise<File | null> {
  const failure = 'could not build the log bundle';
  const bytes = bytesOf(await askHost('get-log-bundle', diagnosticsByteLimit, 'collectLogBundle', failure));
  return bytes && new File([bytes], reportLogFileName('zip'), { type: 'application/zip' });
}

async function hostLogTail(): Promise<string> {
  const failure = 'main could not return the log tail';
  const response = await askHost('get-log-tail', diagnosticsByteLimit, 'collectLogBundle', failure);
  const text = typeof response?.text === 'string' ? response.text : '';
  if (response && !text) log.error('[ReportIssue/collectLogBundle]', 'main returned no log content');
  return text;
}

/** Returns the last part of the log. Passwords and tokens are removed. */
export async function readLogTail(): Promise<File | null> {
  const text = isDesktopBuild ? await hostLogTail() : (KV.webchatLogs ?? []).join('');
  return text ? new File([redactSecrets(text)], reportLogFileName('txt'), { type: 'text/plain' }) : null;
}

/**
 * Returns all logs. If they are too large or can't be read, returns only the last part of the log. In a browser tab,
 * always returns only the last part.
 */
export async function collectLogBundle(): Promise<File | null> {
  return (isDesktopBuild && (await hostLogs())) || readLogTail();
}
