import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { app } from 'electron';

const COOLDOWN_MS = 30_000;

/** Until when a newly installed client holds back, or 0. Windows itself uses the sound while it sets up an application. */
export function firstLaunchCooldownEnd(platform: NodeJS.Platform): number {
  if (platform !== 'win32') return 0;
  const marker = join(app.getPath('userData'), '.zozuri-win-first-run');
  if (existsSync(marker)) return 0;
  try {
    writeFileSync(marker, '1');
  } catch {
    // The next launch holds back too.
  }
  return Date.now() + COOLDOWN_MS;
}
