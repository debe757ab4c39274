/*
 * Places the hover toolbar in a message row and keeps it in step with the pointer and the layout.
 * The row owns the state for the pointer, menu and picker; this code reports changes through
 * callbacks, and the row unmounts it when none of them needs it any more. One hook watches the
 * whole document for the pointer leaving, another pads a floating toolbar past the row's head, and
 * an open menu or picker holds the list still.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { useDispatch, useStore } from 'react-redux';
import { AppNav } from '../../foundation/session/AppNav';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Message } from '../../server/chatAdapters/records';
import { canPostInChat } from '../../server/chatAdapters/roomKinds';
import { holdListStill } from '../list/rowElementOf';
import { buildMessageMenu } from '../menu/buildMessageMenu';
import { MessageHoverToolbar } from '../menu/MessageHoverToolbar';
import type { MenuChoice } from '../menu/messageContextMenu';
import { canHaveReactions, canReplyInThread, messageMenuFlags } from '../menu/messageMenuFlags';
import { react } from '../menu/messageRowActions';
import styles from './MessageRow.module.css';
import { messageActionContext } from './messageActionContext';

interface MessageRowToolsProps {
  msg: Message;
  isOwn: boolean;
  messageMenuOpen: boolean;
  isPickerOpen: boolean;
  onPickerOpenChange: (isOpen: boolean) => void;
  onMenuOpenChange: (isOpen: boolean) => void;
  onChoose: (choice: MenuChoice) => void;
  onPointerGone: () => void;
}

/**
 * Calls `onGone` when the pointer has left the row. The row gets no event for this if a menu closes under the pointer.
 */
function usePointerGone(onGone: () => void) {
  const tools = useRef<HTMLDivElement>(null);
  const latest = useRef(onGone);
  // Refreshed on every render, so the listeners below can be registered once and still call the
  // newest callback.
  latest.current = onGone;
  useEffect(() => {
    const row = tools.current?.closest('article');
    const look = ({ target }: Event) => {
      // An element outside the row means that the pointer has gone, also when it belongs to a menu
      // opened from this row.
      if (!row?.contains(target as Node)) latest.current();
    };
    const leave = ({ pointerType }: PointerEvent) => pointerType !== 'touch' && latest.current();
    // When the pointer leaves the window, no other element gets a pointerover, so the root
    // element's pointerleave has to report it.
    const page = document.documentElement;
    document.addEventListener('pointerover', look);
    page.addEventListener('pointerleave', leave);
    return () => {
      document.removeEventListener('pointerover', look);
      page.removeEventListener('pointerleave', leave);
    };
  }, []);
  return tools;
}

const NAME_GAP = 8;

/** Keeps the toolbar of a short message from covering the author's name, as far as there is space. */
function useRoomForName(tools: RefObject<HTMLElement | null>, isFloating: boolean): void {
  // A layout effect measures and sets the padding before the browser paints, so the toolbar
  // doesn't visibly jump.
  useLayoutEffect(() => {
    const rail = tools.current;
    const row = rail?.closest('article');
    // MessageRow renders this head only when it shows the time. Without it there is nothing to
    // cover, and the padding stays unset.
    const name = row?.querySelector<HTMLElement>(`.${styles.head}`);
    const bubble = rail?.parentElement;
    const toolbar = rail?.querySelector<HTMLElement>(':scope > *');
    if (!isFloating || !rail || !row || !name || !bubble || !toolbar) return;
    const place = () => {
      // The space left in the row once the toolbar is placed at the bubble's start. With a row of
      // 600, an offset of 60 and a toolbar of 200, room is 340, so a head of 120 gives a padding
      // of 128. If room were 90, the padding would be 90, and a negative room gives 0.
      const room = row.clientWidth - bubble.offsetLeft - toolbar.offsetWidth;
      rail.style.paddingInlineStart = `${Math.max(0, Math.min(name.offsetWidth + NAME_GAP, room))}px`;
    };
    place();
    // When a thread opens beside the list, the list gets narrower, and the toolbar may need another position.
    const observer = new ResizeObserver(place);
    observer.observe(row);
    return () => observer.disconnect();
  }, [tools, isFloating]);
}

/**
 * The toolbar of a message. It is created only when the pointer or the focus reaches the row, because computing its
 * entries takes time.
 */
export function MessageRowTools({
  msg,
  isOwn,
  messageMenuOpen,
  isPickerOpen,
  onChoose,
  ...changes
}: MessageRowToolsProps) {
  const dispatch = useDispatch<AppDispatch>();
  // Reads the state at render time without subscribing, so a store change alone doesn't compute
  // the menu entries again.
  const scene = messageActionContext(useStore<RootState>().getState(), msg);
  const tools = usePointerGone(changes.onPointerGone);
  const isOpen = messageMenuOpen || isPickerOpen;
  // React gets the result of holdListStill as the cleanup, which runs when both menu and picker
  // are closed or the toolbar unmounts. Going straight from menu to picker keeps isOpen true, so
  // the hold isn't interrupted.
  useEffect(() => (isOpen ? holdListStill() : undefined), [isOpen]);
  const isFloating = AppNav.Get().useFloatingHoverToolbar;
  useRoomForName(tools, isFloating);
  return (
    <div ref={tools} className={isFloating ? styles.rail : styles.beside}>
      <MessageHoverToolbar
        msg={msg}
        visible
        isOwnMessage={isOwn}
        hideStatus={scene.chat.isNoteToSelf}
        floating={isFloating}
        menuEntries={buildMessageMenu(messageMenuFlags(scene))}
        onMenuAction={onChoose}
        onMenuOpenChange={changes.onMenuOpenChange}
        canReplyInThread={canReplyInThread(scene)}
        onReplyInThread={() => onChoose({ action: 'reply_in_thread' })}
        enableReaction={canHaveReactions(scene)}
        canAddReactions={canPostInChat(scene.chat)}
        reactionPickerOpen={isPickerOpen}
        onReactionPickerOpenChange={changes.onPickerOpenChange}
        onEmojiClick={(emoji, action) => dispatch(react(msg, emoji, action))}
      />
    </div>
  );
}
