import { type RefObject, useEffect, useRef } from 'react';
import { detectPlatform, type ShortcutPlatform } from '../../../common/accelerators';
import { letterOf } from '../../foundation/controls/letterOf';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';
import { registerMenuCommandHandler } from '../../navigation/menuCommands';

interface NotepadCommands {
  newNote: () => void;
  /** Asks the AI about the open note. Returns false when that isn't possible, for example because no note is open. */
  askAi: () => boolean;
  showShortcuts: () => void;
  /** Returns false when the notepad shows no search field. */
  focusSearch: () => boolean;
  /**
   * Called for the Find command in the app menu. Focuses the search field, and first opens the list of notes if
   * necessary.
   */
  find: () => void;
}

type Modifiers = Pick<KeyboardEvent, 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'>;

function isPrimaryModifierOnly(event: Modifiers, platform: ShortcutPlatform = detectPlatform()): boolean {
  const { metaKey, ctrlKey, altKey, shiftKey } = event;
  const [primary, other] = platform === 'darwin' ? [metaKey, ctrlKey] : [ctrlKey, metaKey];
  return primary && !other && !altKey && !shiftKey;
}

/** Handles the shortcuts of the notepad, unless a dialog is open or another panel has the keyboard focus. */
export function notepadPanelKeyHandler(
  event: KeyboardEvent,
  panel: HTMLElement | null,
  commands: NotepadCommands,
): void {
  if (event.defaultPrevented || !isPrimaryModifierOnly(event) || isDialogOpen()) return;
  const { target } = event;
  // A click on the app rail opens the notepad, but leaves the focus on the rail's button.
  const isOnRail = target instanceof Element && target.closest('[data-app-rail]') !== null;
  const isHere = !target || target === document.body || isOnRail || panel?.contains(target as Node);
  if (!isHere) return;
  const always = (work: () => void) => () => {
    work();
    return true;
  };
  const handlers = new Map([
    ['n', always(commands.newNote)],
    ['f', commands.focusSearch],
    ['/', always(commands.showShortcuts)],
    ['j', commands.askAi],
  ]);
  if (handlers.get(letterOf(event) || event.key)?.()) event.preventDefault();
}

export function useNotepadCommands(panel: RefObject<HTMLElement | null>, commands: NotepadCommands): void {
  const latest = useRef(commands);
  latest.current = commands;
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => notepadPanelKeyHandler(event, panel.current, latest.current);
    window.addEventListener('keydown', onKeyDown);
    const ends = [
      registerMenuCommandHandler('notepad.newNote', () => latest.current.newNote()),
      registerMenuCommandHandler('notepad.askAi', () => void latest.current.askAi()),
      registerMenuCommandHandler('notepad.shortcuts', () => latest.current.showShortcuts()),
      registerMenuCommandHandler('notepad.find', () => latest.current.find()),
    ];
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      for (const end of ends) end();
    };
  }, [panel]);
}
