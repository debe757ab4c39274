import { useEffect } from 'react';
import { tinykeys } from 'tinykeys';
import { platform } from '../../foundation/platform/platform';

const tell = (channel: string) => (event: KeyboardEvent) => {
  event.preventDefault();
  event.stopPropagation();
  platform.ipc.send(channel);
};

/** Keyboard shortcuts for the window. The host handles the last two only on macOS. */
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
