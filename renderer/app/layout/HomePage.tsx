import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { applyLanding } from '../../bootstrap/applyLanding';
import { selectNoAppsEnabled, selectRailSource } from '../../bootstrap/bootstrapSelectors';
import { showStoredChats } from '../../chats/lifecycle/cachedChats';
import { startSavingUnsent } from '../../composer/unsent/startSavingUnsent';
import { afterFirstPaint } from '../../foundation/afterPaint';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { isConversationCovered } from '../../navigation/isConversationCovered';
import { useNarrowWindow } from '../../navigation/useNarrowWindow';
import { ThreadPanelSlot } from '../../threads/ThreadPanelSlot';
import {
  ChatPanel,
  centerPanels,
  leftPanels,
  preloadChat,
  selectHasChat,
  sidePanels,
  wholePanels,
} from '../homePageElements';
import { AfterFirstView, lazyView, whenIdle, whenShown } from '../lazyView';
import { ModalHost } from '../modals/ModalHost';
import { AppRail } from '../rail/AppRail';
import { NavigationPanelResizer } from '../rail/NavigationPanelResizer';
import { ClipsPanelHost } from './ClipsPanelHost';
import { DesktopEmptyShell } from './DesktopEmptyShell';
import { EmptyChatPlaceholder } from './EmptyChatPlaceholder';
import styles from './HomePage.module.css';
import { useHomeEffects } from './homeEffects';
import { PersistentPanels, selectIsPersistentPanelShown } from './PersistentPanels';
import { useReturnToText } from './useReturnToText';

const LEFT = 'home-left';

function LeftColumn() {
  const homeLeft = useRef<HTMLDivElement>(null);
  const panel = useSelector((state: RootState) => leftPanels.find(({ isShown }) => isShown(state)));
  if (!panel) return null;
  return (
    <>
      <div ref={homeLeft} id={LEFT} className={styles.left}>
        <panel.View />
      </div>
      <NavigationPanelResizer homeLeftRef={homeLeft} controls={LEFT} />
    </>
  );
}

function ChatCenter() {
  const panel = useSelector((state: RootState) => centerPanels.find(({ isShown }) => isShown(state)));
  const hasOpenChat = useSelector((state: RootState) => state.navigation.selectedChatId !== '');
  // The chat's code is loaded in advance, so that the first click on a chat opens it without delay.
  useEffect(() => whenIdle(preloadChat), []);
  if (panel) return <panel.View />;
  return hasOpenChat ? <ChatPanel /> : <EmptyChatPlaceholder />;
}

function SideColumn() {
  useReturnToText(LEFT);
  const panel = useSelector((state: RootState) => sidePanels.find(({ isShown }) => isShown(state)));
  if (!panel) return null;
  const { View, resizeLabel } = panel;
  return (
    <ThreadPanelSlot resizeLabel={resizeLabel && translator.__(resizeLabel)}>
      <View />
    </ThreadPanelSlot>
  );
}

/**
 * True once a panel has been drawn over the conversation, which is then blocked. Blocking it earlier would remove the
 * keyboard focus before the panel has remembered which button had it.
 */
function useBehindPanel(): boolean {
  const isBehindPanel = useSelector(isConversationCovered);
  const [isDrawn, setIsDrawn] = useState(false);
  useEffect(() => {
    setIsDrawn(false);
    return isBehindPanel ? whenShown(() => setIsDrawn(true)) : undefined;
  }, [isBehindPanel]);
  return isBehindPanel && isDrawn;
}

function Panels() {
  const hasChat = useSelector(selectHasChat);
  const hasNoApp = useSelector(selectNoAppsEnabled);
  const isCovered = useSelector(
    (state: RootState) => state.navigation.showClipsPanel || selectIsPersistentPanelShown(state),
  );
  const isBehindPanel = useBehindPanel();
  const whole = useSelector((state: RootState) => wholePanels.find(({ isShown }) => isShown(state)));
  if (isCovered) return null;
  if (whole) {
    return (
      <main className={styles.whole}>
        <whole.View />
      </main>
    );
  }
  return (
    <>
      <LeftColumn />
      {/* While a panel covers the conversation, keyboard input is blocked. Otherwise, the user could send a message without seeing it. */}
      <main className={styles.center} inert={hasChat && isBehindPanel}>
        {hasChat && <ChatCenter />}
        {hasNoApp && <DesktopEmptyShell />}
      </main>
      {hasChat && <SideColumn />}
    </>
  );
}

const NotepadHostLink = lazyView(
  async () => (await import('../../aiNotepad/quickNotes/NotepadHostLink')).NotepadHostLink,
);

const DriveNativeBridge = lazyView(
  async () => (await import('../../drive/native/DriveNativeBridge')).DriveNativeBridge,
);

/** This is a separate component, so that a state change in these hooks does not render the whole page again. */
function HomeEffects() {
  useHomeEffects();
  return null;
}

export function HomePage() {
  const dispatch = useDispatch<AppDispatch>();
  const isSkeleton = useSelector((state: RootState) => selectRailSource(state) === 'skeleton');
  useNarrowWindow();
  // Runs before the first frame, so that the stored chats are visible immediately. Users without access to the chat see
  // their first app instead, even if the server can't be reached.
  useLayoutEffect(() => {
    dispatch(showStoredChats());
    dispatch(applyLanding());
  }, [dispatch]);
  // Restores unsent messages of the previous run before the user can write new messages.
  useEffect(() => afterFirstPaint(() => void dispatch(startSavingUnsent())), [dispatch]);
  return (
    <div className={`home-page ${styles.page}`}>
      <AppRail />
      <ClipsPanelHost />
      <PersistentPanels />
      {isSkeleton ? <main className={styles.center} aria-busy="true" data-testid="home-skeleton" /> : <Panels />}
      <ModalHost />
      <AfterFirstView>
        <HomeEffects />
      </AfterFirstView>
      <AfterFirstView preload={NotepadHostLink.preload}>
        <NotepadHostLink />
      </AfterFirstView>
      <AfterFirstView preload={DriveNativeBridge.preload}>
        <DriveNativeBridge />
      </AfterFirstView>
    </div>
  );
}
