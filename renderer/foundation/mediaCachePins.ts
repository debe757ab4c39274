import { useEffect } from 'react';

/** The number of mounted components that show each cached image. The cache doesn't delete visible images. */
const mediaCachePins = new Map<string, number>();

export const isMediaKeyPinned = (key: string): boolean => mediaCachePins.has(key);

export function usePinnedMediaKey(key: string | null | undefined): void {
  useEffect(() => {
    if (!key) return;
    mediaCachePins.set(key, (mediaCachePins.get(key) ?? 0) + 1);
    return () => {
      const left = (mediaCachePins.get(key) ?? 1) - 1;
      if (left > 0) mediaCachePins.set(key, left);
      else mediaCachePins.delete(key);
    };
  }, [key]);
}
