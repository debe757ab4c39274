import type { MouseEvent } from 'react';
import { isDesktopBuild } from '../../foundation/identity/appIdentity';
import { platform } from '../../foundation/platform/platform';
import type { MenuEntry } from './buildMessageMenu';

/** What was chosen from a menu; a reminder comes with its span. */
export interface MenuChoice {
  action: string;
  preset?: string;
}

interface OpenMenu {
  messageId: string;
  onChoice: (choice: MenuChoice) => void;
}

/** The host shows one menu at a time. */
let openMenu: OpenMenu | null = null;
let isListening = false;

function listenToHost(): void {
  if (isListening) return;
  isListening = true;
  platform.ipc.on('message-context-menu-action', ({ messageId, action, preset }: MenuChoice & OpenMenu) => {
    // The row may have gone while its menu stood open.
    if (openMenu?.messageId === messageId && document.getElementById(messageId)) openMenu.onChoice({ action, preset });
  });
}

/** Where the menu opens that was asked for by a key, which has no place. That of the pointer the host knows itself. */
function placeOfKey({ clientX, clientY, target }: MouseEvent): { x: number; y: number } | undefined {
  if (clientX || clientY) return undefined;
  const { left, bottom } = (target as Element).getBoundingClientRect();
  return { x: Math.round(left), y: Math.round(Math.min(bottom, innerHeight)) };
}

/** Lets the host show its menu at the pointer, or at what was asked by a key. Where that would be empty, and in a browser, the page's own stays. */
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
