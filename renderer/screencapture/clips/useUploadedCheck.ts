import { useEffect, useEffectEvent, useState } from 'react';
import type { UploadEntry } from '../../recorder/recorderSlice';
import type { LocalCapture } from './localCaptures';

export interface UploadedCheck {
  /** `known` when the library has confirmed which uploaded captures it still has. */
  state: 'reading' | 'known' | 'failed';
  again: () => void;
}

/**
 * Checks which uploaded captures still exist in the library when the user selects the list of captures on this device.
 * Otherwise, users might delete the only copy of a capture, because they believe that it is uploaded.
 */
export function useUploadedCheck(
  isShown: boolean,
  history: readonly LocalCapture[],
  uploads: Readonly<Record<string, UploadEntry>>,
  check: (recordingIds: number[]) => Promise<boolean>,
): UploadedCheck {
  const [state, setState] = useState<UploadedCheck['state']>('reading');
  const hasCaptures = history.length > 0;
  const start = useEffectEvent(async () => {
    const ids = history.flatMap(({ id, cloud }) => uploads[id]?.recordingId ?? cloud?.recordingId ?? []);
    setState('reading');
    const isKnown = ids.length === 0 || (await check([...new Set(ids)]));
    setState(isKnown ? 'known' : 'failed');
  });
  const [tries, setTries] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `tries` repeats the check
  useEffect(() => {
    if (isShown && hasCaptures) void start();
  }, [isShown, hasCaptures, tries]);
  return { state, again: () => setTries((count) => count + 1) };
}
