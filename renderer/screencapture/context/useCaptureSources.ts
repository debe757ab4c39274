/*
 * Holds the screens and windows that can be captured, the selected ones and the permission status,
 * together with the operations that change them. Each listing asks the host for sources and
 * permission status at the same time and writes both through `change`, which updates a ref and the
 * React state together. Code that runs after an await reads the ref, so it sees the newest values
 * instead of those from an old render.
 */
import { useMemo, useRef, useState } from 'react';
import type { PermissionStatus, ScreenSourceInfo, WindowSourceInfo } from '../../../common/captureRecords';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { pickScreenSource } from './captureSources';

const TAG = '[screencapture/CaptureContext]';

interface Sources {
  screens: ScreenSourceInfo[];
  windows: WindowSourceInfo[];
  selectedScreenSourceId: string;
  selectedWindowSourceId: string;
  screenPermissionStatus: PermissionStatus;
  /** True while `initializeSources` lists the screens. */
  loading: boolean;
}

const SCREEN_KINDS = ['screen', 'area', 'video-screen'];

const noSources: Sources = {
  screens: [],
  windows: [],
  selectedScreenSourceId: '',
  selectedWindowSourceId: '',
  screenPermissionStatus: 'unknown',
  loading: false,
};

/**
 * Both arguments should keep their identity between renders. They are dependencies of `useMemo`,
 * so a new function creates new operations with their own `running`, and simultaneous calls might
 * then no longer share a request.
 */
export function useCaptureSources(setError: (text: string) => void, displayChoice: () => string | undefined) {
  const [sources, setSources] = useState(noSources);
  const latest = useRef(sources);

  const operations = useMemo(() => {
    const host = platform.screencapture;
    const change = (changes: Partial<Sources>) => {
      // The ref is written first, because the state changes only with the next render. Two changes
      // in a row, such as `screens` and then `loading`, would otherwise both start from the old
      // object, and the second would undo the first.
      latest.current = { ...latest.current, ...changes };
      setSources(latest.current);
    };
    const listScreens = async () => {
      const [screens, screenPermissionStatus] = await Promise.all([
        host.listScreens(),
        host.getScreenCapturePermissionStatus(),
      ]);
      // Read after the await, so that a display or screen chosen during the listing still counts.
      const wish = { displayId: displayChoice(), sourceId: latest.current.selectedScreenSourceId };
      change({ screens, screenPermissionStatus, selectedScreenSourceId: pickScreenSource(screens, wish) });
      if (!screens.length && !['granted', 'unknown'].includes(screenPermissionStatus)) {
        log.warn(TAG, `No displays were discovered for capture (permission status: ${screenPermissionStatus})`);
      }
      return screens;
    };
    const listWindows = async () => {
      const [windows, screenPermissionStatus] = await Promise.all([
        host.listWindows(),
        host.getScreenCapturePermissionStatus(),
      ]);
      const selectedWindowSourceId = windows.length > 0 ? latest.current.selectedWindowSourceId || windows[0]?.id : '';
      change({ windows, screenPermissionStatus, selectedWindowSourceId });
    };
    const initialize = async () => {
      setError('');
      change({ loading: true });
      try {
        // The `await` is needed: without it, a rejected listing would bypass the `catch`, and
        // `loading` would become false before the listing has ended.
        return await listScreens();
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
      /** Lists the screens. Null when that fails. Simultaneous calls share one request. */
      initializeSources(): Promise<ScreenSourceInfo[] | null> {
        // Cleared on success and on failure, so a later call lists the screens again instead of
        // getting the old result.
        running ??= initialize().finally(() => {
          running = null;
        });
        return running;
      },
      /**
       * Lists the screens or the windows again, depending on `kind`. Listing the windows takes a screenshot of each
       * one.
       */
      async refreshSources(kind: string): Promise<void> {
        // A failure here rejects to the caller. Unlike in `initializeSources`, it doesn't go
        // through `setError`.
        await (SCREEN_KINDS.includes(kind) ? listScreens() : listWindows());
      },
    };
  }, [setError, displayChoice]);

  return { ...sources, ...operations };
}
