import { useRef } from 'react';
import { shallowEqual, useSelector } from 'react-redux';
import { selectChatAppAccessible, selectNoAppsEnabled, selectRailSource } from '../../bootstrap/bootstrapSelectors';
import type { RootState } from '../../foundation/store/store';
import { ProfilePreviewPanel } from '../../people/ownProfile/ProfilePreviewPanel';
import { ModalHost } from '../modals/ModalHost';
import { AppRail } from '../rail/AppRail';
import { NavigationPanelResizer } from '../rail/NavigationPanelResizer';
import { DesktopEmptyShellContainer } from './DesktopEmptyShellContainer';
import { EmptyChatFace } from './EmptyChatFace';
import styles from './HomePage.module.css';
import { useHomeEffects } from './homeEffects';

export const mapHomeState = (state: RootState) => ({
  railPhase: selectRailSource(state),
  railEmpty: selectNoAppsEnabled(state),
  chatAccessible: selectChatAppAccessible(state),
  showProfilePreviewPanel: state.navigation.showProfilePreviewPanel,
});

function LeftColumn() {
  const homeLeft = useRef<HTMLDivElement>(null);
  return (
    <>
      <div ref={homeLeft} className={styles.left}>
        <ProfilePreviewPanel />
      </div>
      <NavigationPanelResizer homeLeftRef={homeLeft} />
    </>
  );
}

/** The window of a signed-in person: the rail, and the panel that it has opened. */
export function HomePage() {
  const { railPhase, railEmpty, chatAccessible, showProfilePreviewPanel } = useSelector(mapHomeState, shallowEqual);
  useHomeEffects();
  return (
    <div className={`home-page ${styles.page}`}>
      <AppRail />
      {railPhase === 'skeleton' ? (
        <main className={styles.center} aria-busy="true" data-testid="home-skeleton" />
      ) : (
        <>
          {showProfilePreviewPanel && <LeftColumn />}
          <main className={styles.center}>
            {railEmpty ? <DesktopEmptyShellContainer /> : chatAccessible && <EmptyChatFace />}
          </main>
        </>
      )}
      <ModalHost />
    </div>
  );
}
