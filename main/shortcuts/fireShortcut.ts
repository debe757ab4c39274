import { recordingCommands, type ShortcutRoute, shortcutsById } from '../../common/shortcutDefinitions';
import { hostLog } from '../hostLog';
import type { RecordingCommand } from '../startup/hostFeatures';

interface ShortcutHost {
  showMainWindow(source?: string): void;
  ensureMainWindow(): boolean;
  sendToRenderer(channel: string, ...values: unknown[]): void;
  dispatchRecordingCommand(command: RecordingCommand): boolean;
  toggleQuickNote(source: string): void;
}

let shortcutHost: ShortcutHost | null = null;

export function setShortcutHost(hooks: ShortcutHost): void {
  shortcutHost = hooks;
}

/**
 * Prepares a window for a shortcut. Errors are ignored, because the shortcut must run even if the window can't be
 * shown.
 */
function prepare(step: () => unknown): void {
  try {
    step();
  } catch (error) {
    hostLog.warn(`[globalShortcuts] window preparation threw: ${(error as Error)?.message ?? error}`);
  }
}

const routes: Record<ShortcutRoute, (id: string, host: ShortcutHost) => void> = {
  'quick-note': (id, { toggleQuickNote }) => toggleQuickNote(`shortcut:${id}`),
  'record-meeting'(id, { showMainWindow, sendToRenderer }) {
    prepare(() => showMainWindow(`shortcut:${id}`));
    sendToRenderer('dock:action', { action: 'record-meeting' });
  },
  recording(id, { dispatchRecordingCommand }) {
    const command = recordingCommands[id];
    if (command && dispatchRecordingCommand(command)) return;
    hostLog.info(`[globalShortcuts] ${id} ignored — no recording in progress`);
  },
  notepad(id, { showMainWindow, sendToRenderer }) {
    prepare(() => showMainWindow(`shortcut:${id}`));
    sendToRenderer('dictation:hotkey');
  },
  // The main window isn't brought to the front, because it could cover what the user wants to capture.
  capture(id, { ensureMainWindow, sendToRenderer }) {
    prepare(ensureMainWindow);
    sendToRenderer('clips:hotkey', { action: id });
  },
};

/** Runs the action of a shortcut, whether the user has pressed its keys or clicked a menu item. */
export function fireShortcut(id: string): void {
  if (!shortcutHost) return;
  hostLog.info(`[globalShortcuts] fired ${id}`);
  const definition = Object.hasOwn(shortcutsById, id) ? shortcutsById[id] : undefined;
  if (definition) routes[definition.route](id, shortcutHost);
  else hostLog.warn(`[globalShortcuts] unknown shortcut id: ${id}`);
}

export const runShortcutById = fireShortcut;
