import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

const COOLDOWN_MS = 30_000;

/**
 * Returns the time until which the app offers to record only calls in dedicated call apps. While Windows sets up a new
 * app, it uses the audio devices itself, which looks like a call. 0 on other systems and at later launches.
 */
export function firstLaunchCooldownEnd(platform: NodeJS.Platform): number {
  if (platform !== 'win32') return 0;
  const marker = join(app.getPath('userData'), '.zozuri-win-first-run');
  if (existsSync(marker)) return 0;
  try {
    writeFileSync(marker, '1');
  } catch {
    // The file that marks the first launch can't be written, so the next launch also counts as the first one.
  }
  return Date.now() + COOLDOWN_MS;
}
