/*
 * Makes a text file of the log for a report: from the host's log tail in the desktop build, else
 * from the stored web log lines. The text passes through `redactSecrets` before it becomes a file.
 * No text gives null, not an empty file.
 */
import { redactSecrets } from '../../../common/redactSecrets';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { KV } from '../../foundation/KV';
import { log } from '../../foundation/log/log';
import { reportLogFileName } from '../reportHelpers';
import { diagnosticsByteLimit } from '../reportTables';
import { askHost } from './askHost';

async function hostLogTail(): Promise<string> {
  const failure = 'main could not return the log tail';
  const answer = await askHost('get-log-tail', diagnosticsByteLimit, 'collectLogBundle', failure);
  const text = typeof answer?.text === 'string' ? answer.text : '';
  // Only an answer without text is logged here; a missing answer just gives an empty string.
  if (answer && !text) log.error('[ReportIssue/collectLogBundle]', 'main returned no log content');
  return text;
}

/** The newest part of the application's log, without its secrets. */
export async function collectLogBundle(): Promise<File | null> {
  const text = isDesktopBuild ? await hostLogTail() : (KV.webchatLogs ?? []).join('');
  return text ? new File([redactSecrets(text)], reportLogFileName('txt'), { type: 'text/plain' }) : null;
}
