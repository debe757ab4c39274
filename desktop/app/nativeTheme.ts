import { EventEmitter } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import { callService, getSessionBus, listenToSignal, unwrapped } from './dbus';

const themeSources = ['system', 'light', 'dark'] as const;
type ThemeSource = (typeof themeSources)[number];

const PORTAL = 'org.freedesktop.portal.Desktop';
const SETTINGS = 'org.freedesktop.portal.Settings';
const SETTING = ['org.freedesktop.appearance', 'color-scheme'];
const PREFERS_DARK = 1;
/**
 * Milliseconds to wait for the desktop's colour scheme. Without this limit, a slow desktop would delay the first
 * window.
 */
const LONGEST_START_MS = 200;

/** Emits `updated` when the colours may have changed. The windows then update their pages. */
class NativeTheme extends EventEmitter {
  private source: ThemeSource = 'system';
  private systemIsDark = false;

  constructor() {
    super();
    // Removes the limit for listeners, because every page listens for `updated`.
    this.setMaxListeners(0);
  }

  get themeSource(): ThemeSource {
    return this.source;
  }

  set themeSource(source: ThemeSource) {
    if (!themeSources.includes(source)) throw new TypeError(`No such theme source: ${source}`);
    if (source === this.source) return;
    this.source = source;
    this.emit('updated');
  }

  get shouldUseDarkColors(): boolean {
    return this.source === 'system' ? this.systemIsDark : this.source === 'dark';
  }

  /** Follows the desktop's colour scheme, if it has one. Resolves when the scheme is known or after a short timeout. */
  async followSystem(): Promise<void> {
    const bus = getSessionBus();
    if (!bus) return;
    listenToSignal(bus, { service: PORTAL, interface: SETTINGS, member: 'SettingChanged' }, (space, key, value) => {
      if (space === SETTING[0] && key === SETTING[1]) this.applySystem(value);
    });
    const path = '/org/freedesktop/portal/desktop';
    const reading = { service: PORTAL, path, interface: SETTINGS, method: 'Read', signature: 'ss', values: SETTING };
    const read = callService(bus, reading).then((response) => response && this.applySystem(response[0]));
    await Promise.race([read, delay(LONGEST_START_MS)]);
  }

  private applySystem(value: unknown): void {
    const isDark = unwrapped(value) === PREFERS_DARK;
    if (isDark === this.systemIsDark) return;
    this.systemIsDark = isDark;
    if (this.source === 'system') this.emit('updated');
  }
}

export const nativeTheme = new NativeTheme();
