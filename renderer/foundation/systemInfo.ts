/*
 * Builds the lines of a system report, for the desktop app or for a browser. The build kind
 * decides which of two sets of lines is used, and the current time is added to either. The desktop
 * set takes most values from the platform layer, while the browser set relies on the user agent.
 * Nothing is cached here, so each call describes the moment at which it runs.
 */
import { DateTime } from './dates/DateTime';
import { getAppName, getAppVersion } from './identity/appIdentity';
import { isDesktopBuild } from './identity/buildKind';
import { platform } from './platform/platform';
import { readUserAgent } from './readUserAgent';
import { formatFileSize } from './utils/fileSizes';

/**
 * A type that isn't listed, such as "Linux", is shown as it is.
 */
const systemNames: Record<string, string> = { Darwin: 'macOS', Windows_NT: 'Windows' };

export function getOsName(): string {
  if (!isDesktopBuild) return readUserAgent(navigator.userAgent).os.name;
  const type = platform.os.type();
  return systemNames[type] ?? type;
}

export const getOsVersion = (): string =>
  isDesktopBuild ? (platform.env.system?.version ?? '') : readUserAgent(navigator.userAgent).os.version;

/**
 * Zero takes the singular, as in "0 minute".
 */
const counted = (count: number, unit: string) => `${count} ${unit}${count > 1 ? 's' : ''}`;

export function formatUptime(seconds: number): string {
  // These three are totals, and the remainders are taken only when the text is built. For example,
  // 3725 seconds give 62 minutes and 1 hour, which become "1 hour, 2 minutes, and 5 seconds".
  const minutes = Math.floor(seconds / 60);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  const parts = [counted(minutes % 60, 'minute'), `and ${counted(Math.floor(seconds) % 60, 'second')}`];
  if (hours > 0) parts.unshift(counted(hours % 24, 'hour'));
  if (days > 0) parts.unshift(counted(days, 'day'));
  return parts.join(', ');
}

function desktopLines(): string[] {
  const { buildEnv, system } = platform.env;
  const cpus = platform.os.cpus();
  const engine = readUserAgent(navigator.userAgent).browser.version;
  // Without a Chromium version from the platform, the browser version in the user agent is used.
  const { electron = '', chrome = engine, node = '', v8 = '' } = system?.components ?? {};
  return [
    `Application: ${getAppName()} ${getAppVersion()}`,
    `Env: ${buildEnv}`,
    `Electron: ${electron}`,
    `Chromium: ${chrome}`,
    `Node: ${node}`,
    `V8: ${v8}`,
    `OS: ${getOsName()} ${getOsVersion()}`,
    `CPU: ${cpus[0]?.model ?? ''} ${cpus.length} cores (${platform.os.machine()})`,
    `RAM: ${formatFileSize(platform.os.totalmem())}`,
    `Exec Path: ${system?.program ?? ''}`,
    `Up time (Main): ${formatUptime(performance.now() / 1000)}`,
  ];
}

function browserLines(): string[] {
  const { browser } = readUserAgent(navigator.userAgent);
  return [
    `Application: WebChat ${getAppVersion()}`,
    `Browser: ${browser.name} ${browser.version}`,
    `OS: ${getOsName()} ${getOsVersion()}`,
  ];
}

export const getSystemInfoLines = (): string[] => [
  ...(isDesktopBuild ? desktopLines() : browserLines()),
  `Current Time: ${new DateTime().toLogString()}`,
  `System Time: ${new Date()}`,
];
