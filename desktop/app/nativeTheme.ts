import { EventEmitter } from 'node:events';
import { dbusInterface, getSessionBus } from './dbus';

type ThemeSource = 'system' | 'light' | 'dark';

const PORTAL = 'org.freedesktop.portal.Desktop';
const APPEARANCE = 'org.freedesktop.appearance';
const PREFERS_DARK = 1;

class NativeTheme extends EventEmitter {
  private source: ThemeSource = 'system';
  private systemIsDark = false;
  readonly shouldUseHighContrastColors = false;
  readonly shouldUseInvertedColorScheme = false;
  readonly prefersReducedTransparency = false;

  get themeSource(): ThemeSource {
    return this.source;
  }

  set themeSource(source: ThemeSource) {
    if (source === this.source) return;
    this.source = source;
    this.emit('updated');
  }

  get shouldUseDarkColors(): boolean {
    return this.source === 'system' ? this.systemIsDark : this.source === 'dark';
  }

  /** Follows the desktop's own choice, where it tells it. */
  async followSystem(): Promise<void> {
    const settings = await dbusInterface(
      getSessionBus(),
      PORTAL,
      '/org/freedesktop/portal/desktop',
      'org.freedesktop.portal.Settings',
    );
    if (!settings) return;
    const apply = (value: unknown) => {
      let scheme = value;
      while (scheme && typeof scheme === 'object' && 'value' in scheme) scheme = scheme.value;
      const isDark = scheme === PREFERS_DARK;
      if (isDark === this.systemIsDark) return;
      this.systemIsDark = isDark;
      this.emit('updated');
    };
    settings.on('SettingChanged', (space: string, key: string, value: unknown) => {
      if (space === APPEARANCE && key === 'color-scheme') apply(value);
    });
    await settings.Read?.(APPEARANCE, 'color-scheme').then(apply, () => {});
  }
}

export const nativeTheme = new NativeTheme();
