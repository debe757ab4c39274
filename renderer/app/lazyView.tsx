import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { afterFirstPaint, afterPaint } from '../foundation/afterPaint';
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { loadingViews } from '../foundation/inputGuard/viewChanges';

/** Calls `work` once, as soon as all mounted views have loaded and are visible. */
export function whenShown(work: () => void): () => void {
  let stop = afterPaint(function look() {
    if (loadingViews.size > 0) stop = afterPaint(look);
    else work();
  });
  return () => stop();
}

/**
 * Returns a component whose code is loaded only when the component is first shown. Shows a retry button after an error.
 * Use this instead of React's `Suspense`, which would delay the view by 300 ms.
 */
export function lazyView<Props extends object>(load: () => Promise<ComponentType<Props>>, Meanwhile?: ComponentType) {
  let loaded: ComponentType<Props> | undefined;
  const preload = async () => {
    loaded ??= await load();
  };

  function LazyView(props: Props) {
    const [View, setView] = useState(() => loaded);
    useEffect(() => {
      if (View) return;
      const fail = (failure: unknown) => {
        // The error is thrown again during rendering, because React's error boundaries don't catch errors in
        // asynchronous code.
        setView(() => {
          throw failure;
        });
      };
      preload().then(() => setView(() => loaded), fail);
      loadingViews.add(setView);
      return () => void loadingViews.delete(setView);
    }, [View]);
    if (View) return <View {...props} />;
    return Meanwhile && <Meanwhile />;
  }
  return Object.assign(withErrorHandler(LazyView), { preload });
}

const LONGEST_WAIT_MS = 1000;

/**
 * Runs `work` after the first view has been painted, once the browser is idle or a second has passed, so that it
 * doesn't delay the view.
 */
export function whenIdle(work: () => unknown): () => void {
  let stop = afterFirstPaint(() => {
    const handle = requestIdleCallback(work, { timeout: LONGEST_WAIT_MS });
    stop = () => cancelIdleCallback(handle);
  });
  return () => stop();
}

/**
 * Returns true once the first view has been painted and `preload` has ended. Use it to mount a `lazyView` that the user
 * hasn't opened. Otherwise, letters and Enter would do nothing in the visible view until the hidden one has loaded.
 */
export function useIsPreloaded(preload?: () => Promise<void>, isNeeded = true): boolean {
  const [isPreloaded, setIsPreloaded] = useState(false);
  useEffect(() => {
    const end = () => setIsPreloaded(true);
    return isNeeded ? whenIdle(() => Promise.resolve(preload?.()).then(end, end)) : undefined;
  }, [preload, isNeeded]);
  return isPreloaded;
}

/** Renders its children after the first view has been painted. If they are a `lazyView`, pass its `preload`. */
export const AfterFirstView = ({ preload, children }: { preload?: () => Promise<void>; children: ReactNode }) =>
  useIsPreloaded(preload) && children;
