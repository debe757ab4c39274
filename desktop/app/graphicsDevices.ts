/*
 * Reads the vendor and device numbers of the graphics cards from sysfs; a read that fails gives an
 * empty list.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const FOLDER = '/sys/class/drm';

/** The graphics cards as the system lists them. */
export function graphicsDevices(folder = FOLDER): { vendorId: number; deviceId: number; active: boolean }[] {
  try {
    // Leaves out the connectors beside the cards, such as `card0-HDMI-A-1`.
    const cards = readdirSync(folder).filter((name) => /^card\d+$/.test(name));
    return cards.map((card, index) => {
      const read = (name: string) => Number(readFileSync(join(folder, card, 'device', name), 'utf8'));
      return { vendorId: read('vendor'), deviceId: read('device'), active: index === 0 };
    });
  } catch {
    return [];
  }
}
