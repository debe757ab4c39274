/*
 * Listens on the window for the recording shortcuts while the component is mounted, and calls the
 * callbacks from its latest render.
 */
import { useEffect, useRef } from 'react';
import { detectPlatform } from '../../../../common/accelerators';
import { captureCommandOf } from '../../../../common/zozuri/captureKeys';

interface RecordingNoteKeys {
  isLive: boolean;
  onPauseToggle: () => void;
  onStop: () => void;
}

/**
 * Handles the keyboard shortcuts that pause and end a recording. Receives the keys before the editor, which also uses
 * them.
 */
export function useRecordingNoteKeys(keys: RecordingNoteKeys): void {
  const latest = useRef(keys);
  // The listener is registered only once, so it reads the current state and callbacks from this
  // ref. Captured values would stay those of the first render.
  latest.current = keys;
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const { isLive, onPauseToggle, onStop } = latest.current;
      // Keys pressed while an input method composes text belong to that text.
      const command = isLive && !event.isComposing ? captureCommandOf(event, detectPlatform()) : null;
      if (!command) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // A held key is still kept from the editor, but it must not toggle the pause again and
      // again.
      if (event.repeat) return;
      if (command === 'pause') onPauseToggle();
      else onStop();
    };
    addEventListener('keydown', onKeyDown, true);
    return () => removeEventListener('keydown', onKeyDown, true);
  }, []);
}
