import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

const COOLDOWN_MS = 30_000;

/**
 * Returns the time until which a newly installed app offers to record only calls in dedicated call apps. Windows itself
 * uses the audio devices while it sets up an app, which looks like a call. 0 on other systems and at later launches.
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
