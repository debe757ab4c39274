import type { MouseEvent } from 'react';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import type { MenuEntry } from './buildMessageMenu';

/** The menu entry that the user has chosen. `preset` is set only for reminders. */
export interface MenuChoice {
  action: string;
  preset?: string;
}

interface OpenMenu {
  messageId: string;
  onChoice: (choice: MenuChoice) => void;
}

/** The menu that was opened last. The host shows only one at a time. */
let openMenu: OpenMenu | null = null;
let isListening = false;

function listenToHost(): void {
  if (isListening) return;
  isListening = true;
  platform.ipc.on('message-context-menu-action', ({ messageId, action, preset }: MenuChoice & OpenMenu) => {
    // If the message's row was removed while its menu was open, the choice is ignored.
    if (openMenu?.messageId === messageId && document.getElementById(messageId)) openMenu.onChoice({ action, preset });
  });
}

/**
 * Returns where to open a menu that was requested with the keyboard. Undefined after a click, because the host then
 * uses the position of the pointer.
 */
function placeOfKey({ clientX, clientY, target }: MouseEvent): { x: number; y: number } | undefined {
  if (clientX || clientY) return undefined;
  const { left, bottom } = (target as Element).getBoundingClientRect();
  return { x: Math.round(left), y: Math.round(Math.min(bottom, innerHeight)) };
}

/**
 * Asks the host to show the context menu of a message. In a browser tab, or if this menu has no entries, the default
 * menu appears instead.
 */
export function showMessageContextMenu(event: MouseEvent, entries: readonly MenuEntry[], menu: OpenMenu): void {
  if (!isDesktopBuild) return;
  const selectedText = getSelection()?.toString().trim() ?? '';
  const clickedLinkUrl = (event.target as Element).closest<HTMLAnchorElement>('a[href]')?.href ?? null;
  if (!entries.some(({ type }) => type === 'item') && !selectedText && !clickedLinkUrl) return;
  event.preventDefault();
  event.stopPropagation();
  listenToHost();
  openMenu = menu;
  const { messageId } = menu;
  const hasTextSelected = selectedText !== '';
  platform.ipc.send('show-message-context-menu', {
    messageId,
    items: entries,
    selectedText,
    hasTextSelected,
    clickedLinkUrl,
    at: placeOfKey(event),
  });
}
