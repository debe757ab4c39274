import { useMemo, useRef, useState } from 'react';
import type { PermissionStatus, ScreenSourceInfo, WindowSourceInfo } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { pickScreenSource } from './captureSources';

const TAG = '[screencapture/CaptureContext]';
const KINDS_OF_SCREENS = ['screen', 'area', 'video-screen'];

interface Sources {
  screens: ScreenSourceInfo[];
  windows: WindowSourceInfo[];
  selectedScreenSourceId: string;
  selectedWindowSourceId: string;
  screenPermissionStatus: PermissionStatus;
  /** The sources are being listed. */
  loading: boolean;
}

const noSources: Sources = {
  screens: [],
  windows: [],
  selectedScreenSourceId: '',
  selectedWindowSourceId: '',
  screenPermissionStatus: 'unknown',
  loading: false,
};

/** The screens and windows that can be captured, and which of them is chosen. */
export function useCaptureSources(setError: (text: string) => void, displayChoice: () => string | undefined) {
  const [sources, setSources] = useState(noSources);
  const latest = useRef(sources);

  const operations = useMemo(() => {
    const host = platform.screencapture;
    const change = (changes: Partial<Sources>) => {
      latest.current = { ...latest.current, ...changes };
      setSources(latest.current);
    };
    const withPermission = <Found>(list: () => Promise<Found[]>) =>
      Promise.all([list(), host.getScreenCapturePermissionStatus()]);

    const listScreens = async () => {
      const [screens, screenPermissionStatus] = await withPermission(() => host.listScreens());
      const wish = { displayId: displayChoice(), sourceId: latest.current.selectedScreenSourceId };
      change({ screens, screenPermissionStatus, selectedScreenSourceId: pickScreenSource(screens, wish) });
      if (!screens.length && !['granted', 'unknown'].includes(screenPermissionStatus)) {
        log.warn(TAG, `No displays were discovered for capture (permission status: ${screenPermissionStatus})`);
      }
      return screens;
    };
    const listWindows = async () => {
      const [windows, screenPermissionStatus] = await withPermission(() => host.listWindows());
      const selectedWindowSourceId = windows.length
        ? latest.current.selectedWindowSourceId || (windows[0]?.id ?? '')
        : '';
      change({ windows, screenPermissionStatus, selectedWindowSourceId });
    };

    const initialize = async () => {
      setError('');
      change({ loading: true });
      try {
        const [screens] = await Promise.all([listScreens(), listWindows()]);
        return screens;
      } catch (failure) {
        log.error(TAG, failure);
        setError((failure as Error)?.message || 'Failed to load sources');
        return null;
      } finally {
        change({ loading: false });
      }
    };
    let running: Promise<ScreenSourceInfo[] | null> | null = null;

    return {
      latestSources: () => latest.current,
      setScreens: (screens: ScreenSourceInfo[]) => change({ screens }),
      setSelectedScreenSourceId: (selectedScreenSourceId: string) => change({ selectedScreenSourceId }),
      setSelectedWindowSourceId: (selectedWindowSourceId: string) => change({ selectedWindowSourceId }),
      setLoading: (loading: boolean) => change({ loading }),
      /** The screens, or null when they couldn't be listed. Who asks meanwhile gets the same answer. */
      initializeSources(): Promise<ScreenSourceInfo[] | null> {
        running ??= initialize().finally(() => {
          running = null;
        });
        return running;
      },
      async refreshSources(kind: string): Promise<void> {
        await (KINDS_OF_SCREENS.includes(kind) ? listScreens() : listWindows());
      },
    };
  }, [setError, displayChoice]);

  return { ...sources, ...operations };
}
