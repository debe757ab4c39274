/*
 * Opens and closes the quick switcher and supplies its data. The outer component stays mounted to
 * listen for the shortcut and the menu command, and mounts the inner one only while the switcher
 * is open. The inner one collects targets from the store, adds the notes, ranks everything for the
 * query and passes the result on for display.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectChatAppAccessible } from '../../bootstrap/bootstrapSelectors';
import { letterOf } from '../../foundation/controls/letterOf';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { registerMenuCommandHandler } from '../../navigation/menuCommands';
import { isNoteToSelfEnabled } from '../store/noteToSelf';
import { jumpTo, searchChatsFor } from './jump';
import { QuickSwitcher } from './QuickSwitcher';
import { collectSendTargets, rankSendTargets } from './switcherTargets';
import { useNoteTargets } from './useNoteTargets';

/**
 * Mounted anew for each opening, so the query starts empty.
 */
function OpenSwitcher({ onClose }: { onClose: () => void }) {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const [query, setQuery] = useState('');
  const pinnedChatIds = useSelector((state: RootState) => state.chats.pinnedChatIds);
  const openChatIds = useSelector((state: RootState) => state.chats.openChatIds);
  const chatsById = useSelector((state: RootState) => state.chats.byId);
  const teamById = useSelector((state: RootState) => state.teamData.teamById);
  const peopleById = useSelector((state: RootState) => state.peopleData.peopleById);
  const meId = useSelector((state: RootState) => state.auth.currentUserId);
  const hasChat = useSelector(selectChatAppAccessible);
  const noteToSelf = useSelector(isNoteToSelfEnabled);
  // Collecting doesn't depend on the query, so typing repeats only the ranking below.
  const targets = useMemo(() => {
    // Chats may still be stored on this device when the user no longer has access to them.
    const chatIds = hasChat ? [...pinnedChatIds, ...openChatIds] : [];
    // A chat that is both pinned and open still gives one target, because repeated IDs are dropped
    // there. Without chat access, people remain.
    return collectSendTargets({ chatIds, chatsById, teamById, peopleById, meId, noteToSelf });
  }, [hasChat, pinnedChatIds, openChatIds, chatsById, teamById, peopleById, meId, noteToSelf]);
  const { hasNotes, notes } = useNoteTargets();
  const results = useMemo(() => rankSendTargets([...targets, ...notes], query), [targets, notes, query]);
  return (
    <QuickSwitcher
      query={query}
      results={results}
      withNotes={hasNotes}
      onQueryChange={setQuery}
      onChoose={(target) => {
        // The switcher doesn't wait for the target to open: a note's code may have to be loaded
        // first.
        onClose();
        dispatch(jumpTo(target));
      }}
      onSearch={
        hasChat
          ? (text) => {
              onClose();
              dispatch(searchChatsFor(text));
            }
          : undefined
      }
      onClose={onClose}
    />
  );
}

function isSwitcherKey(event: KeyboardEvent): boolean {
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  // Cmd on a Mac and Ctrl elsewhere. Holding both matches on neither.
  const [wanted, other] = isMacPlatform ? [metaKey, ctrlKey] : [ctrlKey, metaKey];
  return letterOf(event) === 'k' && wanted && !other && !altKey && !shiftKey;
}

/** Opens the switcher with its shortcut and from the app menu. */
export function QuickSwitcherContainer() {
  const [isOpen, setOpen] = useState(false);
  // The key listener is registered once and would see only the first value of `isOpen`, so it
  // reads this ref instead.
  const isShown = useRef(false);
  // A layout effect sets `isShown` before the next key press, even on a busy page. With an old value, the shortcut
  // would close the switcher instead of opening it.
  useLayoutEffect(() => {
    isShown.current = isOpen;
  }, [isOpen]);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      // Skips a key press that another handler has already used.
      if (event.defaultPrevented || !isSwitcherKey(event)) return;
      // Over another dialog, the shortcut does nothing. `isShown` is tested first so that the
      // switcher's own dialog doesn't stop the shortcut from closing it.
      if (!isShown.current && isDialogOpen()) return;
      event.preventDefault();
      setOpen(!isShown.current);
    };
    addEventListener('keydown', onKeyDown);
    // Unlike the shortcut, the menu command doesn't toggle: an open switcher stays open.
    const endCommand = registerMenuCommandHandler('chat.jumpTo', () => setOpen(true));
    return () => {
      removeEventListener('keydown', onKeyDown);
      endCommand();
    };
  }, []);
  return isOpen && <OpenSwitcher onClose={() => setOpen(false)} />;
}
