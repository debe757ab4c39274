import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { runTool, TOOL_LIMIT } from './runTool';

/**
 * Bundle ID of all development builds that have none of their own. macOS can't distinguish these builds, so access to
 * the screen that was granted to one may not apply to another.
 */
const GENERIC_BUNDLE_ID = 'com.github.Electron';
const QUARANTINE = 'com.apple.quarantine';

/**
 * Finds out why a development build on macOS can't record the screen although access was granted. Null for other
 * builds.
 */
export async function developmentDiagnostics(platform = process.platform, program = process.execPath) {
  const appBundlePath = platform === 'darwin' && !app.isPackaged ? findAppBundle(program) : null;
  if (!appBundlePath) return null;
  const limits = { timeout: TOOL_LIMIT };
  const info = join(appBundlePath, 'Contents', 'Info.plist');
  const [bundleIdentifier, signature, attributes] = await Promise.all([
    existsSync(info) ? runTool('/usr/libexec/PlistBuddy', ['-c', 'Print :CFBundleIdentifier', info], limits) : null,
    runTool('/usr/bin/codesign', ['-dvvv', appBundlePath], { ...limits, withErrorOutput: true }),
    runTool('/usr/bin/xattr', [appBundlePath], limits),
  ]);
  return {
    appBundlePath,
    bundleIdentifier,
    ...parseCodeSignature(signature ?? ''),
    sharesGenericShellBundleId: bundleIdentifier === GENERIC_BUNDLE_ID,
    hasQuarantine: attributes?.includes(QUARANTINE) ?? false,
    fixCommand: `xattr -dr ${QUARANTINE} "${appBundlePath}"`,
  };
}

export function findAppBundle(path: string): string | null {
  if (path.endsWith('.app')) return path;
  const above = dirname(path);
  return above === path ? null : findAppBundle(above);
}

export function parseCodeSignature(report: string) {
  const codesignFlags = /^CodeDirectory.*?flags=(\S+)/m.exec(report)?.[1] ?? null;
  const team = /^TeamIdentifier=(.*)$/m.exec(report)?.[1]?.trim();
  return {
    codesignFlags,
    teamIdentifier: !team || team === 'not set' ? null : team,
    isAdhocSigned: /adhoc/i.test(codesignFlags ?? ''),
  };
}
