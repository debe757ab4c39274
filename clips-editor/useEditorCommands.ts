import { type RefObject, useEffect, useRef } from 'react';
import type { ClipsEditorBridge, EditorCommand } from '../common/editorBridge';
import { editorLog } from './editorLog';
import { isTypingIn } from './isTypingIn';

/** Commands of the app's menu that the editor currently supports. */
type EditorCommandTable = Partial<Record<EditorCommand, () => void>>;
export type EditorCommandsRef = RefObject<EditorCommandTable | null>;

const commands: readonly string[] = [
  'save',
  'save-to-recorder',
  'send-to-chat',
  'copy',
  'clear-annotations',
  'undo',
  'redo',
] satisfies EditorCommand[];

/** Undoes or redoes typing in a text field, which has its own history. */
function passToField(field: HTMLElement, command: 'undo' | 'redo'): void {
  const inputType = command === 'undo' ? 'historyUndo' : 'historyRedo';
  const isWanted = field.dispatchEvent(new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true }));
  if (isWanted) document.execCommand(command);
}

/** Runs commands from the app's menu. The editor must store its functions for these commands in the returned ref. */
export function useEditorCommands(bridge: ClipsEditorBridge | undefined): EditorCommandsRef {
  const table = useRef<EditorCommandTable | null>(null);
  useEffect(
    () =>
      bridge?.onCommand((command) => {
        if (!commands.includes(command)) return;
        const field = document.activeElement;
        if ((command === 'undo' || command === 'redo') && isTypingIn(field)) return passToField(field, command);
        const act = table.current?.[command];
        if (act) act();
        else editorLog.warn('[ClipsEditor]', 'app-menu command with no handler', command);
      }),
    [bridge],
  );
  return table;
}
