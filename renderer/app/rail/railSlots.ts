import {
  CalendarDays,
  Clapperboard,
  HardDrive,
  type LucideIcon,
  MessageCircle,
  NotebookPen,
  Sparkles,
  Sun,
  Users,
} from 'lucide-react';
import { selectFeatureEnabled, selectNotepadRailActivity } from '../../aiNotepad/selectors/captureSelectors';
import { selectAskAiRailBadge } from '../../askAi/state/askAiSelectors';
import { selectAppAccessible, selectRailAppKeys } from '../../bootstrap/bootstrapSelectors';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { isAppOverChats } from '../../navigation/isAppOverChats';
import { navigationSliceActions as navigation } from '../../navigation/navigationSlice';
import { returnToChat } from '../../navigation/selectChatId';
import { removeExtraPeople } from '../../people/loadPeople';
import { selectRecorderGate } from '../../recorder/recorderSelectors';
import type { RailAppKey } from '../../server/apiSchemas/desktop';

const RAIL_BUTTON_ORDER: readonly RailAppKey[] = [
  'chat',
  'home',
  'ask_ai',
  'ai_notepad',
  'recorder',
  'drive',
  'people',
  'calendar',
];

export type RailActivity = 'working' | 'ready' | 'recording' | 'idle';

export interface RailSlot {
  key: RailAppKey;
  icon: LucideIcon;
  /** A translation key, or a function for apps that the company can rename. */
  label: string | ((state: RootState) => string);
  testId: string;
  /** False hides the button. Only used when the server has sent no list of apps for the rail. */
  isAvailable: (state: RootState) => boolean;
  /**
   * False when a company setting or a switch in localStorage hides the app, even if the server lists it for the rail.
   */
  isAllowed?: (state: RootState) => boolean;
  isOpen: (state: RootState) => boolean;
  badge?: (state: RootState) => number;
  /** Shows on the button that the app is working in the background or has a result. */
  activity?: (state: RootState) => RailActivity;
  /**
   * Called when the user clicks the button. The click can also close an open app, but not if `isSeen` is false: the app
   * has then just appeared, and this may be the second click of a double click.
   */
  open: (isSeen: boolean) => AppThunk;
}

/**
 * True when a click must not close the open app: after a double click, or when the user has no access to the chats that
 * would appear instead.
 */
const staysOpen = (isSeen: boolean, state: RootState): boolean =>
  !isSeen || selectAppAccessible('chat')(state) === false;

const showAskAiAnswer = (): AppThunk => async (dispatch) => {
  const { showAskAiAnswerAsync } = await import('../../askAi/loaders/showAskAiAnswerAsync');
  await dispatch(showAskAiAnswerAsync());
};

/**
 * Opens the chats. When the user returns from another app in the rail, the selected chat opens at its first new
 * message.
 */
const openChats = (): AppThunk => (dispatch, getState) => {
  const isBack = isAppOverChats(getState());
  dispatch(navigation.toggleChatNavigationPanel(true));
  if (isBack) dispatch(returnToChat());
};

/** Called before a panel opens beside the selected chat. If another app has hidden the chat, the chat opens again. */
export const showChatBeside = (): AppThunk => (dispatch, getState) => {
  if (isAppOverChats(getState())) dispatch(openChats());
};

const slots: readonly RailSlot[] = [
  {
    key: 'chat',
    icon: MessageCircle,
    label: 'chats',
    testId: 'nav-chats',
    isAvailable: () => true,
    isOpen: (state) => state.navigation.showChatNavigationPanel,
    badge: (state) => state.common.unreadChatsCount,
    open: openChats,
  },
  {
    key: 'home',
    icon: Sun,
    label: 'home_title',
    testId: 'nav-home',
    isAvailable: () => false,
    isOpen: (state) => state.navigation.showHomePanel,
    open: () => (dispatch) => {
      dispatch(navigation.toggleHomePanel(true));
    },
  },
  {
    key: 'ask_ai',
    icon: Sparkles,
    label: 'ask_ai_title',
    testId: 'nav-ask-ai',
    isAvailable: (state) => state.askAi.available,
    isOpen: (state) => state.navigation.showAskAiPanel,
    activity: selectAskAiRailBadge,
    open: (isSeen) => (dispatch, getState) => {
      const isShown = getState().navigation.showAskAiPanel;
      const hasNews = selectAskAiRailBadge(getState()) !== 'idle';
      if (isShown && !hasNews && staysOpen(isSeen, getState())) return;
      dispatch(navigation.openAskAiPanel(hasNews || !isShown));
      if (hasNews) dispatch(showAskAiAnswer());
      else if (isShown) dispatch(returnToChat());
    },
  },
  {
    key: 'ai_notepad',
    icon: NotebookPen,
    label: 'notepad',
    testId: 'nav-notepad',
    activity: selectNotepadRailActivity,
    isAvailable: (state) => selectFeatureEnabled(state) === true,
    isOpen: (state) => state.navigation.showNotepadPanel,
    open: () => (dispatch, getState) => {
      if (!getState().navigation.showNotepadPanel) dispatch(navigation.toggleNotepadPanel(true));
    },
  },
  {
    key: 'recorder',
    icon: Clapperboard,
    label: 'clips',
    testId: 'nav-recorder',
    isAvailable: (state) => selectRecorderGate(state) === true,
    isAllowed: () => AppNav.Get().useClips,
    isOpen: (state) => state.navigation.showClipsPanel,
    open: (isSeen) => (dispatch, getState) => {
      const isShown = getState().navigation.showClipsPanel;
      if (isShown && staysOpen(isSeen, getState())) return;
      dispatch(navigation.toggleClipsPanel(!isShown));
      if (isShown) dispatch(returnToChat());
    },
  },
  {
    key: 'drive',
    icon: HardDrive,
    label: 'drive_title',
    testId: 'nav-drive',
    isAvailable: (state) => state.drive.gate === 'ready',
    isOpen: (state) => state.navigation.showDrivePanel,
    open: () => (dispatch, getState) => {
      if (!getState().navigation.showDrivePanel) dispatch(navigation.toggleDrivePanel(true));
    },
  },
  {
    key: 'people',
    icon: Users,
    label: ({ auth }) => auth.conf.ProfileLabelPlural ?? 'People',
    testId: 'nav-people',
    isAvailable: () => true,
    isAllowed: ({ auth }) => auth.conf.EnablePeople !== false && (auth.conf.AllowPrivateChats ?? true) === true,
    isOpen: (state) => state.navigation.showPeoplePanel,
    open: (isSeen) => (dispatch, getState) => {
      const isShown = getState().navigation.showPeoplePanel;
      if (isShown && staysOpen(isSeen, getState())) return;
      dispatch(removeExtraPeople());
      dispatch(showChatBeside());
      dispatch(navigation.togglePeoplePanel(!isShown));
    },
  },
  {
    key: 'calendar',
    icon: CalendarDays,
    label: 'calendar_title',
    testId: 'nav-calendar',
    isAvailable: () => false,
    isOpen: (state) => state.navigation.showCalendarPanel,
    open: () => (dispatch) => {
      dispatch(navigation.toggleCalendarPanel(true));
    },
  },
];

/**
 * Returns the buttons in the server's order. If the server has sent no list of apps, `isAvailable` decides which are
 * shown.
 */
export function railButtonsShown(state: RootState): RailSlot[] {
  return (selectRailAppKeys(state) ?? RAIL_BUTTON_ORDER).flatMap((key) => {
    const slot = slots.find((entry) => entry.key === key);
    if (!slot || slot.isAllowed?.(state) === false) return [];
    return (selectAppAccessible(key)(state) ?? slot.isAvailable(state)) ? [slot] : [];
  });
}
