import { useEffect } from 'react';
import { tinykeys } from 'tinykeys';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { platform } from '../../foundation/platform/platform';

const tell = (channel: string) => (event: KeyboardEvent) => {
  event.preventDefault();
  event.stopPropagation();
  platform.ipc.send(channel);
};

/**
 * Sends keyboard shortcuts to the host: for the developer tools and, on macOS, for hiding and minimising the window. In
 * a browser tab, the browser handles these keys.
 */
export function useAppKeys(): void {
  useEffect(() => {
    if (!isDesktopBuild) return undefined;
    return tinykeys(window, {
      '$mod+Shift+Digit9': tell('openDevTools'),
      'Meta+KeyH': tell('hideAppWithShortcut'),
      'Meta+KeyM': tell('minimizeAppWithShortcut'),
    });
  }, []);
}
