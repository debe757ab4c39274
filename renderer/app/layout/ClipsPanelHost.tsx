/*
 * Keeps the capture panel in one of three states, according to two store values: drawn in view,
 * drawn with the `parked` class, or not drawn at all. One effect clears the panel's navigation
 * flag when the recorder gate is closed. Another waits for idle time, recovers recordings, and
 * only then preloads the panel's code.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { selectRecorderGate } from '../../recorder/recorderSelectors';
import { selectClipsPanelKeepAlive } from '../../screencapture/requests/clipsSlice';
import { lazyView, whenIdle } from '../lazyView';
import styles from './HomePage.module.css';

const ClipsPanel = lazyView(
  async () => (await import('../../screencapture/clips/ClipsPanelContainer')).ClipsPanelContainer,
);

/**
 * Shows the panel for screenshots and screen recordings. After the first capture or upload, the panel stays mounted
 * even while it is hidden, so that running captures and uploads can continue.
 */
export function ClipsPanelHost() {
  const dispatch = useDispatch<AppDispatch>();
  const isShown = useSelector(({ navigation }: RootState) => navigation.showClipsPanel);
  const isKept = useSelector(selectClipsPanelKeepAlive);
  // Strictly `false` counts as off. A gate without a value yet, such as `undefined`, leaves an
  // open panel open.
  const isOff = useSelector(selectRecorderGate) === false;
  useEffect(() => {
    if (isOff && isShown) dispatch(navigationSliceActions.toggleClipsPanel(false));
  }, [dispatch, isOff, isShown]);
  useEffect(
    () =>
      whenIdle(async () => {
        const { recoverRecordings } = await import('../../screencapture/engine/recoverRecordings');
        await recoverRecordings();
        await ClipsPanel.preload();
      }),
    [],
  );
  // Comes after the hooks, so recordings are also recovered while the panel is neither shown nor
  // kept.
  if (!isShown && !isKept) return null;
  return (
    <main
      className={`${styles.whole} ${isShown ? '' : styles.parked}`}
      data-testid="clips-panel-host"
      data-parked={!isShown}
    >
      <ClipsPanel />
    </main>
  );
}
