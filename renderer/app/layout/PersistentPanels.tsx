/*
 * Mounts the full-page apps of a fixed table and keeps them mounted while another app is in view.
 * An app is mounted when the user opens it, or in the background once its code is preloaded and
 * the user has access. The selector reads the same table, so other parts of the page can tell that
 * one of these apps covers them.
 */
import { useState } from 'react';
import { useSelector } from 'react-redux';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';
import type { RailAppKey } from '../../server/apiSchemas/desktop';
import { lazyView, useIsPreloaded } from '../lazyView';
import styles from './HomePage.module.css';

interface PersistentPanel {
  app: RailAppKey;
  isShown: (state: RootState) => boolean;
  /**
   * Needs the type that `lazyView` returns, because the host also uses its `preload`.
   */
  View: ReturnType<typeof lazyView<{ active: boolean }>>;
}

/** Apps that fill the page and stay mounted while they are hidden. */
const persistentPanels: readonly PersistentPanel[] = [
  {
    app: 'home',
    isShown: ({ navigation }) => navigation.showHomePanel,
    View: lazyView(async () => (await import('../../home/TodayContainer')).TodayContainer),
  },
  {
    app: 'calendar',
    isShown: ({ navigation }) => navigation.showCalendarPanel,
    View: lazyView(async () => (await import('../../calendar/CalendarContainer')).CalendarContainer),
  },
];

export const selectIsPersistentPanelShown = (state: RootState): boolean =>
  persistentPanels.some(({ isShown }) => isShown(state));

function PersistentPanelHost({ app, isShown, View }: PersistentPanel) {
  const active = useSelector(isShown);
  const isAllowed = useSelector(selectAppAccessible(app)) === true;
  // A hidden panel waits for its code before it is mounted. Mounted earlier, it would count as a
  // loading view and block keys in the visible app.
  const isPreloaded = useIsPreloaded(View.preload, isAllowed);
  const [isKept, setIsKept] = useState(false);
  // Once mounted, the panel stays mounted, even if the user loses access to the app. The panel then hides its content
  // itself.
  if (!isKept && (active || (isPreloaded && isAllowed))) setIsKept(true);
  // Still null in the pass that sets the state; React renders the host again at once.
  if (!isKept) return null;
  return (
    <main className={`${styles.whole} ${active ? '' : styles.parked}`} data-testid={`${app}-panel-host`}>
      <View active={active} />
    </main>
  );
}

export const PersistentPanels = () =>
  persistentPanels.map((panel) => <PersistentPanelHost key={panel.app} {...panel} />);
