/*
 * Turns the shared menu state into the template of the macOS dock menu: first the actions that the
 * page offers, then two screen captures. The template is a snapshot, so the caller has to build it
 * again after each change of the state.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { hostTranslator } from '../hostTranslator';
import { shortenMenuText, tidySeparators } from './menuText';
import type { DockAction } from './trayActions';
import type { MenuFeatures, TrayMenuState } from './trayMenuState';

/**
 * The ellipsis counts too: a name of 50 characters keeps 39 of them.
 */
export const MENU_NAME_LIMIT = 40;

const items: [action: DockAction, feature: keyof MenuFeatures, labelKey: string][] = [
  ['record-meeting', 'recordMeeting', 'tray_record_meeting'],
  ['new-message', 'newMessage', 'tray_new_message'],
  ['ask-ai', 'askAi', 'tray_ask_ai'],
  ['new-note', 'newNote', 'tray_new_note'],
];

export function dockTemplate(state: TrayMenuState): MenuItemConstructorOptions[] {
  const { isLoggedIn, clipsEnabled, features, recentChats, actions } = state;
  if (!isLoggedIn) return [];
  // Returns a click handler, which does nothing as long as the state has no actions.
  const run = (action: DockAction, chatId?: string) => () => actions?.runDockAction(action, chatId);
  const capture = (id: string, labelKey: string) => ({
    label: hostTranslator.__(labelKey),
    click: () => actions?.runShortcut(id),
  });
  const entries = items
    .filter(([, feature]) => features[feature])
    .map(([action, , labelKey]): MenuItemConstructorOptions => {
      const label = hostTranslator.__(labelKey);
      // With recent chats, the item becomes the parent of a submenu. The plain action then moves
      // to the "other" item at its end.
      if (action !== 'new-message' || recentChats.length === 0) return { label, click: run(action) };
      const chats = recentChats.map(({ id, name }) => ({
        label: shortenMenuText(name, MENU_NAME_LIMIT),
        click: run('open-chat', id),
      }));
      const other = { label: hostTranslator.__('tray_new_message_other'), click: run(action) };
      return { label, submenu: [...chats, { type: 'separator' }, other] };
    });
  // The separator is added even if one side of it is empty, and `tidySeparators` then removes it.
  return tidySeparators([
    ...entries,
    { type: 'separator' },
    ...(clipsEnabled
      ? [capture('clips.captureRegion', 'tray_capture_region'), capture('clips.captureVideo', 'tray_capture_video')]
      : []),
  ]);
}
