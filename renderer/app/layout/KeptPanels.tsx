/*
 * Mounts the full-page apps of a fixed table and hides them with a class instead of removing them.
 * For each entry, a host waits until the app is shown, or until the window has been idle and the
 * user has access. From then on it keeps the view mounted and passes it `active`, so that the view
 * knows whether it is visible.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { useSelector } from 'react-redux';
import { selectAppAccessible } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';
import type { RailAppKey } from '../../server/apiSchemas/desktop';
import { lazyView, whenIdle } from '../lazyView';
import styles from './HomePage.module.css';

interface KeptPanel {
  app: RailAppKey;
  isShown: (state: RootState) => boolean;
  View: ComponentType<{ active: boolean }>;
}

/** Apps that fill the page and stay mounted while they are hidden. */
const keptPanels: readonly KeptPanel[] = [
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

export const selectKeptPanelShown = (state: RootState): boolean => keptPanels.some(({ isShown }) => isShown(state));

function KeptPanelHost({ app, isShown, View }: KeptPanel) {
  const active = useSelector(isShown);
  const isAllowed = useSelector(selectAppAccessible(app)) === true;
  // Idle time only matters for mounting in advance. An app that the user opens is mounted without
  // waiting for it.
  const [isIdle, setIsIdle] = useState(false);
  const [isKept, setIsKept] = useState(false);
  useEffect(() => whenIdle(() => setIsIdle(true)), []);
  // Once mounted, the panel stays mounted, even if the user loses access to the app. The panel then hides its content
  // itself.
  if (!isKept && (active || (isIdle && isAllowed))) setIsKept(true);
  // In the pass that calls the setter, `isKept` is still false. React then renders the host again
  // at once, and the check above keeps this from repeating.
  if (!isKept) return null;
  return (
    <main className={`${styles.whole} ${active ? '' : styles.parked}`} data-testid={`${app}-panel-host`}>
      <View active={active} />
    </main>
  );
}

export const KeptPanels = () => keptPanels.map((panel) => <KeptPanelHost key={panel.app} {...panel} />);
