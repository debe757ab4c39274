/*
 * Builds the tray menu from the shared menu state and keeps it up to date. Importing the module
 * registers a listener, so each change of the state redraws the menu, the tooltip and, on macOS,
 * the dock menu. The groups of items add separators freely, and `tidySeparators` removes the
 * surplus at the end. The latest menu is remembered, because on macOS and Windows it is opened by
 * `popUpTrayMenu` and not by the tray itself.
 */
import { app, Menu, type MenuItemConstructorOptions } from 'electron';
import { hostTranslator, translateFormat } from '../hostTranslator';
import { getHeldShortcuts } from '../shortcuts/heldShortcuts';
import { dockTemplate, MENU_NAME_LIMIT } from './dockMenu';
import { shortenMenuText, tidySeparators } from './menuText';
import { onMenuStateChanged, type TrayMenuState, trayMenuState } from './trayMenuState';

type Item = MenuItemConstructorOptions;

/**
 * For the text beside the icon on macOS, where the menu bar has little room.
 */
const TITLE_LIMIT = 24;
const separator: Item = { type: 'separator' };

/**
 * Each id serves twice: it runs the shortcut and finds the key combination to display.
 */
const captures: [id: string, labelKey: string][] = [
  ['clips.captureRegion', 'tray_capture_region'],
  ['clips.captureWindow', 'tray_capture_window'],
  ['clips.captureScreen', 'tray_capture_screen'],
];
const recordingControls: [id: string, labelKey: string][] = [
  ['clips.recordPause', 'tray_pause_recording'],
  ['clips.recordResume', 'tray_resume_recording'],
  ['clips.recordStop', 'tray_stop_recording'],
];

function meetingItems({ nextMeeting, actions }: TrayMenuState): Item[] {
  if (!nextMeeting) return [];
  const { when, title, joinUrl } = nextMeeting;
  const label = translateFormat('tray_next_meeting', { when, title: shortenMenuText(title, MENU_NAME_LIMIT) });
  // The empty string only satisfies the type, because the item is left out when there is no
  // address.
  const join = { label: hostTranslator.__('tray_join_meeting'), click: () => actions?.joinMeeting(joinUrl ?? '') };
  return [{ label, enabled: false }, ...(joinUrl ? [join] : [])];
}

/** The menu item only shows the key combination, because the global shortcut handles it. */
function shortcutItem({ actions }: TrayMenuState, id: string, labelKey: string): Item {
  return {
    label: hostTranslator.__(labelKey),
    accelerator: getHeldShortcuts()[id],
    registerAccelerator: false,
    // An id without a held shortcut shows no key combination, but the click still runs it.
    click: () => actions?.runShortcut(id),
  };
}

function recordItems(state: TrayMenuState): Item[] {
  const { recording, features, actions } = state;
  // Checked before the feature, so a running recording can be stopped even if the page no longer
  // offers to start one.
  if (recording) {
    const click = () => actions?.runDockAction('stop-meeting');
    return [{ label: hostTranslator.__('tray_stop_and_write_notes'), click }];
  }
  if (!features.recordMeeting) return [];
  const click = () => actions?.runDockAction('record-meeting');
  // The later `click` replaces the one from `shortcutItem`, so the order matters. This item goes
  // through the page and doesn't run the shortcut.
  return [{ ...shortcutItem(state, 'notepad.recordMeeting', 'tray_record_meeting'), click }];
}

function clipItems(state: TrayMenuState): Item[] {
  const { clipsEnabled, clipsRecording, actions } = state;
  if (!clipsEnabled) return [];
  const items = (table: typeof captures) => table.map(([id, labelKey]) => shortcutItem(state, id, labelKey));
  // When no clip is being recorded, the first separator follows the one that ends the group
  // before, and the two are merged later.
  return [
    ...(clipsRecording ? items(recordingControls) : []),
    separator,
    ...items(captures),
    separator,
    shortcutItem(state, 'clips.captureVideo', 'tray_capture_video'),
    separator,
    { label: hostTranslator.__('tray_view_recordings'), click: () => actions?.runDockAction('open-recordings') },
  ];
}

function noteItems(state: TrayMenuState): Item[] {
  if (!state.quickNote) return [];
  const quickNote = shortcutItem(state, 'notepad.quickNote', 'tray_quick_note');
  // Replaces the shortcut's click, so the note opens directly.
  return [
    { ...quickNote, click: () => state.actions?.openQuickNote() },
    shortcutItem(state, 'dictation.start', 'tray_voice_note'),
  ];
}

function updateItems({ offersUpdates, update, actions }: TrayMenuState): Item[] {
  if (!offersUpdates) return [];
  // An update that is held stays visible, but the restart can't be chosen.
  return update.ready
    ? [
        {
          label: hostTranslator.__('update_restart_to_update'),
          enabled: !update.held,
          click: () => actions?.restartToUpdate(),
        },
      ]
    : [{ label: hostTranslator.__('check_for_updates'), click: () => actions?.checkForUpdate() }];
}

export function trayTemplate(state: TrayMenuState, platform = process.platform): Item[] {
  const { isLoggedIn, brandName, actions } = state;
  const named = (labelKey: string) => translateFormat(labelKey, { app: brandName });
  // An empty group still adds its separator. Without a meeting, a recording item, clips and notes,
  // four stand in a row, and tidying removes them.
  const personal = isLoggedIn
    ? [meetingItems(state), recordItems(state), clipItems(state), noteItems(state)].flatMap((group) => [
        ...group,
        separator,
      ])
    : [];
  const account = [
    { label: hostTranslator.__('preferences_word'), click: () => actions?.openPreferences() },
    { label: hostTranslator.__('logout_word'), click: () => actions?.logout() },
    separator,
  ];
  // Updates, the reload and quitting don't depend on the sign-in.
  return tidySeparators([
    ...personal,
    ...updateItems(state),
    separator,
    ...(platform === 'win32' ? [] : [{ label: named('open_app_named'), click: () => actions?.openWindow() }]),
    { label: named('reload_app_named'), click: () => actions?.relaunchApp() },
    separator,
    ...(isLoggedIn ? account : []),
    { label: named('quit_app_named'), role: 'quit' },
  ]);
}

let lastMenu: Menu | null = null;

/** Shows the next meeting in the tooltip of the tray icon, and on macOS also beside the icon. */
function labelTray({ tray, isLoggedIn, nextMeeting, brandName }: TrayMenuState, platform: string): void {
  // A meeting reported while the user is signed out is stored in the state, so it must be hidden
  // here.
  const meeting = isLoggedIn ? nextMeeting : null;
  tray?.setToolTip(
    meeting
      ? translateFormat('tray_next_meeting', {
          when: meeting.when,
          title: shortenMenuText(meeting.title, MENU_NAME_LIMIT),
        })
      : brandName,
  );
  if (platform === 'darwin') {
    // The leading space keeps the text off the icon. An empty title removes the text of an earlier
    // meeting.
    tray?.setTitle(meeting ? ` ${meeting.when} ${shortenMenuText(meeting.title, TITLE_LIMIT)}` : '');
  }
}

export function refreshTrayMenu(platform = process.platform): void {
  const { tray } = trayMenuState;
  // Electron throws on calls to a destroyed tray. Nothing is drawn before `registerMenuItems` has
  // supplied one.
  if (!tray || tray.isDestroyed()) return;
  lastMenu = Menu.buildFromTemplate(trayTemplate(trayMenuState, platform));
  labelTray(trayMenuState, platform);
  if (platform === 'darwin') app.dock?.setMenu(Menu.buildFromTemplate(dockTemplate(trayMenuState)));
  // On macOS and Windows, our click handlers open the menu. `setContextMenu` would replace them.
  if (platform !== 'darwin' && platform !== 'win32') tray.setContextMenu(lastMenu);
}

// Wrapped in a function, because listeners receive the changed names, which would otherwise be
// taken for `platform`.
onMenuStateChanged(() => refreshTrayMenu());

export function popUpTrayMenu(platform = process.platform): void {
  const { tray } = trayMenuState;
  if (platform !== 'darwin' && platform !== 'win32') return;
  // There is no menu to open before the first refresh.
  if (lastMenu && tray && !tray.isDestroyed()) tray.popUpContextMenu(lastMenu);
}
