import { useEffect } from 'react';
import { tinykeys } from 'tinykeys';
import { platform } from '../../foundation/platform/platform';

const tell = (channel: string) => (event: KeyboardEvent) => {
  event.preventDefault();
  event.stopPropagation();
  platform.ipc.send(channel);
};

/**
 * Sends keyboard shortcuts to the host: for the developer tools and, on macOS, for hiding and minimising the window.
 */
export function useAppKeys(): void {
  useEffect(
    () =>
      tinykeys(window, {
        '$mod+Shift+Digit9': tell('openDevTools'),
        'Meta+KeyH': tell('hideAppWithShortcut'),
        'Meta+KeyM': tell('minimizeAppWithShortcut'),
      }),
    [],
  );
}
