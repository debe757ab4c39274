import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { afterFirstPaint, afterPaint } from '../foundation/afterPaint';
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { comingViews } from '../foundation/meantInput/viewChanges';

/** Calls once what the page has opened shows. */
export function whenShown(work: () => void): () => void {
  let stop = afterPaint(function look() {
    if (comingViews.size > 0) stop = afterPaint(look);
    else work();
  });
  return () => stop();
}

/**
 * A component in a file of its own, which loads when it is first drawn or before, with `preload`. Until then its place
 * stays empty, or holds `Meanwhile`. React's own way shows it a third of a second late, to spare people placeholders that there are none of.
 * When it can't be loaded or drawn, a retry stands in its place, and all around it goes on.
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
        // Thrown while drawing, where the error handler takes it.
        setView(() => {
          throw failure;
        });
      };
      preload().then(() => setView(() => loaded), fail);
      comingViews.add(setView);
      return () => void comingViews.delete(setView);
    }, [View]);
    if (View) return <View {...props} />;
    return Meanwhile && <Meanwhile />;
  }
  return Object.assign(withErrorHandler(LazyView), { preload });
}

const LONGEST_WAIT_MS = 1000;

/** For what must not hold up the first view. */
export function whenIdle(work: () => unknown): () => void {
  let stop = afterFirstPaint(() => {
    const handle = requestIdleCallback(work, { timeout: LONGEST_WAIT_MS });
    stop = () => cancelIdleCallback(handle);
  });
  return () => stop();
}

/** Draws its content once the first view stands. */
export function AfterFirstView({ children }: { children: ReactNode }) {
  const [isDue, setIsDue] = useState(false);
  useEffect(() => whenIdle(() => setIsDue(true)), []);
  return isDue && children;
}
