import { readFileSync } from 'node:fs';
import { release } from 'node:os';
import { join } from 'node:path';
import type { App } from 'electron';
import { replaceFileSync } from '../../common/host/replaceFile';
import type { HostLog } from '../hostLog';

type LaunchedApp = Pick<App, 'getVersion' | 'getPath' | 'getLocale' | 'isPackaged'>;

let written = false;

/**
 * Logs the version and the system once per process. The version is also saved, so that the next launch can recognise an
 * update.
 */
export function writeLaunchRecord(log: HostLog, app: LaunchedApp, version = app.getVersion()): void {
  if (written) return;
  written = true;
  try {
    const file = join(app.getPath('userData'), 'last-launch.json');
    const previous = readPreviousVersion(file);
    writeVersion(file, version);
    for (const line of bannerLines(app, version, previous)) log.info(line);
  } catch (error) {
    log.error('[boot] banner failed', error);
  }
}

function readPreviousVersion(file: string): string | null {
  try {
    const { version } = JSON.parse(readFileSync(file, 'utf8'));
    return typeof version === 'string' && version ? version : null;
  } catch {
    return null;
  }
}

function writeVersion(file: string, version: string): void {
  try {
    replaceFileSync(file, JSON.stringify({ version }));
  } catch {
    // If the version can't be saved, the next launch logs the same update again.
  }
}

function bannerLines(app: LaunchedApp, version: string, previous: string | null): string[] {
  const update = previous && previous !== version ? ` (updated from ${previous})` : '';
  const env = process.env.ZEDER || 'production';
  const build = app.isPackaged ? 'packaged' : 'dev';
  const locale = app.getLocale();
  const { electron = '?', chrome = '?', node = '?' } = process.versions;
  return [
    `[boot] Dadizi Desktop ${version}${update} — env=${env} ${build} ${process.platform}/${process.arch} ${release()}${locale ? ` locale=${locale}` : ''}`,
    `[boot] runtime — electron=${electron} chrome=${chrome} node=${node}`,
  ];
}
