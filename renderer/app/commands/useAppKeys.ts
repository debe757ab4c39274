import { useEffect } from 'react';
import { tinykeys } from 'tinykeys';
import { platform } from '../../foundation/platform/platform';

const tell = (channel: string) => (event: KeyboardEvent) => {
  event.preventDefault();
  event.stopPropagation();
  platform.ipc.send(channel);
};

/**
 * Keyboard shortcuts that the host carries out: open the developer tools, hide the window and minimise the window. On
 * Windows and Linux, the host ignores the shortcuts for hiding and minimising.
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
