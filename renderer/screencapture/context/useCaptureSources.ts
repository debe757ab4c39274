import { useMemo, useRef, useState } from 'react';
import type { PermissionStatus, ScreenSourceInfo } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { pickScreenSource } from './captureSources';

const TAG = '[screencapture/CaptureContext]';

interface Sources {
  screens: ScreenSourceInfo[];
  selectedScreenSourceId: string;
  screenPermissionStatus: PermissionStatus;
}

const noSources: Sources = {
  screens: [],
  selectedScreenSourceId: '',
  screenPermissionStatus: 'unknown',
};

/** The screens that can be captured, and which of them is chosen. Windows are listed where they are offered. */
export function useCaptureSources(setError: (text: string) => void, displayChoice: () => string | undefined) {
  const [sources, setSources] = useState(noSources);
  const latest = useRef(sources);

  const operations = useMemo(() => {
    const host = platform.screencapture;
    const change = (changes: Partial<Sources>) => {
      latest.current = { ...latest.current, ...changes };
      setSources(latest.current);
    };
    const listScreens = async () => {
      const [screens, screenPermissionStatus] = await Promise.all([
        host.listScreens(),
        host.getScreenCapturePermissionStatus(),
      ]);
      const wish = { displayId: displayChoice(), sourceId: latest.current.selectedScreenSourceId };
      change({ screens, screenPermissionStatus, selectedScreenSourceId: pickScreenSource(screens, wish) });
      if (!screens.length && !['granted', 'unknown'].includes(screenPermissionStatus)) {
        log.warn(TAG, `No displays were discovered for capture (permission status: ${screenPermissionStatus})`);
      }
      return screens;
    };
    const initialize = async () => {
      setError('');
      try {
        return await listScreens();
      } catch (failure) {
        log.error(TAG, failure);
        setError((failure as Error)?.message || 'Failed to load sources');
        return null;
      }
    };
    let running: Promise<ScreenSourceInfo[] | null> | null = null;

    return {
      latestSources: () => latest.current,
      setScreens: (screens: ScreenSourceInfo[]) => change({ screens }),
      setSelectedScreenSourceId: (selectedScreenSourceId: string) => change({ selectedScreenSourceId }),
      /** The screens, or null when they couldn't be listed. Who asks meanwhile gets the same answer. */
      initializeSources(): Promise<ScreenSourceInfo[] | null> {
        running ??= initialize().finally(() => {
          running = null;
        });
        return running;
      },
      refreshScreens: listScreens,
    };
  }, [setError, displayChoice]);

  return { ...sources, ...operations };
}
