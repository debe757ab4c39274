import { type RefObject, useEffect, useRef } from 'react';
import type { ClipsEditorBridge, EditorCommand } from '../common/editorBridge';
import { undoInField } from '../renderer/foundation/inputGuard/undoInField';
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

/** Runs commands from the app's menu. The editor must store its functions for these commands in the returned ref. */
export function useEditorCommands(bridge: ClipsEditorBridge | undefined): EditorCommandsRef {
  const table = useRef<EditorCommandTable | null>(null);
  useEffect(
    () =>
      bridge?.onCommand((command) => {
        if (!commands.includes(command)) return;
        const isStep = command === 'undo' || command === 'redo';
        if (isStep && isTypingIn(document.activeElement)) return undoInField(command);
        const act = table.current?.[command];
        if (act) act();
        else editorLog.warn('[ClipsEditor]', 'app-menu command with no handler', command);
      }),
    [bridge],
  );
  return table;
}
