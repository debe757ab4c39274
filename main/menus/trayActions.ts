/*
 * Supplies the click handlers of the tray and dock menus. Most of them show the main window, send
 * the page a message or do both, so the page does the actual work.
 */
import { hostLog } from '../hostLog';
import { runShortcutById } from '../shortcuts/fireShortcut';
import { hostState, sendToRenderer } from '../startup/hostState';
import type { UpdateControls } from '../updates/updateControls';

export type DockAction =
  'record-meeting' | 'stop-meeting' | 'open-recordings' | 'new-message' | 'ask-ai' | 'new-note' | 'open-chat';

interface TrayActionParts {
  updateControls: UpdateControls;
  relaunchApp: () => void;
  showMainWindow: (source?: string) => void;
}

export const makeTrayActions = ({ updateControls, relaunchApp, showMainWindow }: TrayActionParts) => ({
  openWindow: () => showMainWindow('tray-menu:open'),
  runShortcut: runShortcutById,
  runDockAction(action: DockAction, chatId?: string) {
    // The window is shown first, so that the user sees the page carry out the action.
    showMainWindow(`dock-menu:${action}`);
    sendToRenderer('dock:action', { action, ...(chatId !== undefined && { chatId }) });
  },
  checkForUpdate: () => updateControls.check(),
  restartToUpdate: () => void updateControls.restart(),
  relaunchApp() {
    hostLog.info('[registerMenuItems] tray relaunchApp');
    relaunchApp();
  },
  openPreferences() {
    showMainWindow('tray-menu:preferences');
    sendToRenderer('openSettings');
  },
  // This only asks the page. The menus change when it answers with `loggedOut`.
  logout: () => sendToRenderer('forceLogout'),
  joinMeeting: (url: string) => sendToRenderer('tray:join-meeting', { url }),
  // Does nothing as long as there is no quick note.
  openQuickNote: () => hostState.quickNote?.open('tray'),
});

/**
 * Derived from the factory, so a new action needs no second declaration.
 */
export type TrayActions = ReturnType<typeof makeTrayActions>;
