import { useEffect, useRef } from 'react';
import { isComposing } from '../../foundation/controls/isComposing';
import { scrollByPage } from '../../foundation/controls/scrollByPage';
import { isDialogOpen } from '../../foundation/dialogs/useIsTopDialog';

interface ConversationKeysProps {
  /**
   * `onEditLastMessage` and `onMarkRead` return false when there is nothing to do. The pressed key then keeps its
   * normal effect.
   */
  onEditLastMessage: () => boolean;
  onMarkRead: () => boolean;
}

/**
 * In these elements, Escape has another effect, for example closing a list. So it doesn't mark the conversation as
 * read.
 */
const ESCAPE_HAS_ANOTHER_USE = [
  'input',
  'textarea',
  'select',
  '[contenteditable="true"]',
  '[aria-expanded="true"]',
  'aside',
  'dialog',
  '[role="dialog"]',
  '[role="menu"]',
  '[role="listbox"]',
  '.dropdown-menu',
  '.popover',
].join(',');

function isEmpty(composer: HTMLElement): boolean {
  return !composer.textContent?.trim() && !composer.querySelector('img, kv-mention');
}

function meaningOf(event: KeyboardEvent): keyof ConversationKeysProps | null {
  const { key, target } = event;
  const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
  if (hasModifier || event.defaultPrevented || isComposing(event) || !['ArrowUp', 'Escape'].includes(key)) return null;
  if (isDialogOpen()) return null;
  const element = target instanceof HTMLElement ? target : null;
  // If this key press has already removed the element that had the focus, for example a dialog, it must have no other
  // effect.
  if (element && !element.isConnected) return null;
  const composer = element?.id === 'editableDiv' ? element : null;
  if (key === 'ArrowUp') return composer && isEmpty(composer) ? 'onEditLastMessage' : null;
  return composer || !element?.closest(ESCAPE_HAS_ANOTHER_USE) ? 'onMarkRead' : null;
}

const scrollMessages = (event: KeyboardEvent): boolean =>
  (event.target as Element | null)?.id === 'editableDiv' &&
  scrollByPage(event, document.getElementById('scrollbarchatitem'));

/** The up arrow in an empty composer edits the last message, and Escape marks the conversation as read. */
export function ConversationKeys(props: ConversationKeysProps) {
  const newest = useRef(props);
  useEffect(() => {
    newest.current = props;
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const meaning = meaningOf(event);
      if (meaning ? newest.current[meaning]() : scrollMessages(event)) event.preventDefault();
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
  return null;
}
