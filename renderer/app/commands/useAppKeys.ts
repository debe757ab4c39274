import { useEffect } from 'react';
import { tinykeys } from 'tinykeys';
import { platform } from '../../foundation/platform/platform';

const tell = (channel: string) => (event: KeyboardEvent) => {
  event.preventDefault();
  event.stopPropagation();
  platform.ipc.send(channel);
};

/**
 * Keyboard shortcuts for the window. The last two hide and minimize the window. The host ignores them on Windows and
 * Linux.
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
