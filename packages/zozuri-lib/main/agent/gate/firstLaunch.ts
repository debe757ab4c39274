import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

const COOLDOWN_MS = 30_000;

/**
 * Returns the time until which a new installation ignores calls, or 0. Windows itself uses the audio devices while it
 * sets up an app.
 */
export function firstLaunchCooldownEnd(platform: NodeJS.Platform): number {
  if (platform !== 'win32') return 0;
  const marker = join(app.getPath('userData'), '.zozuri-win-first-run');
  if (existsSync(marker)) return 0;
  try {
    writeFileSync(marker, '1');
  } catch {
    // The next launch then waits too.
  }
  return Date.now() + COOLDOWN_MS;
}
