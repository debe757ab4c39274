import { useEffect } from 'react';
import { tinykeys } from 'tinykeys';
import { platform } from '../../foundation/platform/platform';

const tell = (channel: string) => (event: KeyboardEvent) => {
  event.preventDefault();
  event.stopPropagation();
  platform.ipc.send(channel);
};

/** The keys of the window itself; the host heeds the last two on macOS alone. */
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
