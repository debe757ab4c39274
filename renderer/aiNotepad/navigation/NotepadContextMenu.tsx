import { Menu, Portal } from '@mantine/core';
import { Fragment, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { onSingleClick } from '../../foundation/controls/onSingleClick';
import { useLast } from '../../foundation/controls/useLast';
import type { MenuAnchor } from './menuAnchors';

export interface ContextMenuItem {
  key: string;
  label: string;
  icon?: ReactNode;
  disabled?: boolean;
  /** Tooltip, for example with the reason why the item is disabled. */
  title?: string;
  danger?: boolean;
  dividerBefore?: boolean;
  onSelect: () => void;
}

interface NotepadContextMenuProps {
  /** Null while the menu is closed. */
  anchor: MenuAnchor | null;
  items: readonly ContextMenuItem[];
  label: string;
  onClose: () => void;
}

/**
 * Focuses the first enabled menu item. Rendered inside the menu, because the items don't exist before the menu has
 * opened.
 */
function FocusFirst({ menu }: { menu: RefObject<HTMLElement | null> }) {
  useEffect(() => {
    const focus = () =>
      menu.current?.querySelector<HTMLElement>('[data-menu-item]:not([data-disabled])')?.focus({ preventScroll: true });
    const frame = requestAnimationFrame(focus);
    return () => cancelAnimationFrame(frame);
  }, [menu]);
  return null;
}

export function NotepadContextMenu({ anchor, items, label, onClose }: NotepadContextMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  // Keeps the menu at its position while it fades out.
  const place = useLast(anchor);
  const shown = useLast(anchor ? items : null) ?? [];

  /** Returns the keyboard focus to the row to which the menu belongs, unless the user has clicked something else. */
  function returnFocus(): void {
    const focused = document.activeElement;
    const opener = place?.returnFocusTo;
    const isLost = !focused || focused === document.body || menu.current?.contains(focused);
    if (isLost && opener?.isConnected) opener.focus({ preventScroll: true });
  }
  function close(): void {
    onClose();
    setTimeout(returnFocus, 0);
  }
  /**
   * Focuses the row before the action opens a dialog. The dialog later returns the focus to the row, because the menu
   * item no longer exists.
   */
  function choose(onSelect: () => void): void {
    returnFocus();
    onSelect();
  }

  if (!place) return null;
  return (
    <Portal>
      <Menu
        opened={anchor !== null}
        onClose={close}
        position="bottom-start"
        offset={0}
        returnFocus={false}
        // Outside the menu, only clicks and touches close it. Otherwise, the key that opens the menu would close it
        // again.
        clickOutsideEvents={['mousedown', 'touchstart']}
        // A new React key for each position creates a new menu, because an existing menu doesn't move.
        key={`${place.x} ${place.y}`}
      >
        <Menu.Target>
          <span
            style={{ position: 'fixed', insetBlockStart: Math.round(place.y), left: Math.round(place.x) }}
            aria-hidden="true"
          />
        </Menu.Target>
        <Menu.Dropdown ref={menu} aria-label={label}>
          <FocusFirst menu={menu} />
          {shown.map(({ key, label: text, icon, disabled, title, danger, dividerBefore, onSelect }) => (
            <Fragment key={key}>
              {dividerBefore && <Menu.Divider />}
              <Menu.Item
                className={danger ? controls.danger : undefined}
                leftSection={icon}
                aria-disabled={disabled || undefined}
                data-disabled={disabled || undefined}
                closeMenuOnClick={!disabled}
                title={title}
                data-testid={`notepad-menu-${key}`}
                onClick={disabled ? undefined : onSingleClick(() => choose(onSelect))}
              >
                <span className={controls.menuLabel}>{text}</span>
              </Menu.Item>
            </Fragment>
          ))}
        </Menu.Dropdown>
      </Menu>
    </Portal>
  );
}
