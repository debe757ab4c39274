import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { isComposing } from '../../foundation/controls/isComposing';
import { letterOf } from '../../foundation/controls/letterOf';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';
import { isDesktopBuild } from '../../foundation/identity/buildKind';
import { isMacPlatform } from '../../foundation/isMacPlatform';
import { deliverMenuCommand, registerMenuCommandHandler } from '../../navigation/menuCommands';
import { listedChatIds } from '../rows/listedChats';
import { type ChatMove, moveTarget, visitHistory } from './chatListMoves';

interface ChatListKeysOptions {
  list: RefObject<HTMLElement | null>;
  selectedId: string;
  /** All chats of the list, from top to bottom. */
  listIds: () => readonly string[];
  isUnread: (chatId: string) => boolean;
  onChoose: (chatId: string) => void;
  onMarkAllRead: () => void;
}

const moves: readonly ChatMove[] = ['back', 'forward', 'previous', 'next', 'previousUnread', 'nextUnread'];
function moveOfKey({ key, code, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): ChatMove | null {
  if (ctrlKey || metaKey) {
    if (ctrlKey === metaKey || altKey || shiftKey) return null;
    if (key === '[' || code === 'BracketLeft') return 'back';
    return key === ']' || code === 'BracketRight' ? 'forward' : null;
  }
  if (!altKey) return null;
  if (key === 'ArrowUp') return shiftKey ? 'previousUnread' : 'previous';
  if (key === 'ArrowDown') return shiftKey ? 'nextUnread' : 'next';
  return null;
}

/**
 * True for Ctrl+F and Cmd+F, except in the desktop app on macOS. There, the app menu handles Cmd+F, and Ctrl+F moves the
 * text cursor.
 */
const isFindKey = (event: KeyboardEvent) =>
  !(isMacPlatform && isDesktopBuild) &&
  letterOf(event) === 'f' &&
  event.ctrlKey !== event.metaKey &&
  !event.altKey &&
  !event.shiftKey;

/**
 * Moves between conversations with keys and menu commands, wherever the keyboard focus is, except while a dialog is
 * open.
 */
export function useChatListKeys(options: ChatListKeysOptions): void {
  const latest = useRef(options);
  const history = useRef({ ids: [] as readonly string[], at: -1 });
  const { selectedId } = options;
  useLayoutEffect(() => {
    latest.current = options;
  });
  useEffect(() => {
    if (selectedId) history.current = visitHistory(history.current, selectedId);
  }, [selectedId]);

  useEffect(() => {
    const isReady = () => Boolean(latest.current.list.current?.getClientRects().length) && !isDialogOpen();

    /** Returns true when the chat list has handled the command, even if there was no chat to go to. */
    const go = (move: ChatMove): boolean => {
      const { list, onChoose, listIds, isUnread, selectedId: from } = latest.current;
      const element = list.current;
      if (!element || !isReady()) return false;
      const place = { selectedId: from, listIds: listIds(), isUnread, drawnIds: () => listedChatIds(element) };
      const target = moveTarget(move, { ...place, history: history.current });
      history.current = target.history;
      const { chatId } = target;
      if (!chatId || chatId === from) return true;
      onChoose(chatId);
      return true;
    };

    let isMarkAllPressed = false;
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.defaultPrevented || isComposing(event)) return;
      const move = moveOfKey(event);
      if (move && go(move)) event.preventDefault();
      if (isFindKey(event) && isReady()) {
        event.preventDefault();
        deliverMenuCommand('chat.find');
      }
      const { key, shiftKey, altKey, ctrlKey, metaKey } = event;
      if (key !== 'Escape' || !shiftKey || altKey || ctrlKey || metaKey || !isReady()) return;
      event.preventDefault();
      isMarkAllPressed = true;
    };
    // Opens the dialog for "Mark all as read" only when the key is released, because the same press of Escape would
    // otherwise close the dialog.
    const onKeyUp = ({ key }: KeyboardEvent) => {
      if (key !== 'Escape' || !isMarkAllPressed) return;
      isMarkAllPressed = false;
      if (!isDialogOpen()) latest.current.onMarkAllRead();
    };
    const disarm = () => {
      isMarkAllPressed = false;
    };

    const listeners = new AbortController();
    const { signal } = listeners;
    addEventListener('keydown', onKeyDown, { signal });
    addEventListener('keyup', onKeyUp, { signal });
    addEventListener('blur', disarm, { signal });
    const unregister = moves.map((move) => registerMenuCommandHandler(`chat.${move}`, () => void go(move)));
    return () => {
      listeners.abort();
      for (const end of unregister) end();
    };
  }, []);
}
