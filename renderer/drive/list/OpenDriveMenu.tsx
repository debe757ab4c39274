import { Menu } from '@mantine/core';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import styles from './OpenDriveMenu.module.css';

interface OpenDriveMenuProps {
  button: RefObject<HTMLElement | null>;
  label: string;
  className: string | undefined;
  /** Value of the attribute `data-drive-menu-items`, by which tests find the menu. */
  about?: string;
  onClose: () => void;
  children: ReactNode;
}

/**
 * Minimum distance in pixels to the edges of the window. The title bar would intercept clicks on the menu, because it
 * moves the window.
 */
const edge = { top: 48, right: 8, bottom: 8, left: 8 };

/**
 * A menu that is only mounted while it is open. Each row has a menu, and those of the UI library would be too slow for
 * thousands of rows.
 */
export function OpenDriveMenu({ button, label, className, about, onClose, children }: OpenDriveMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const focusFirst = () => menu.current?.querySelector<HTMLElement>('[data-menu-item]:enabled')?.focus();
    const frame = requestAnimationFrame(focusFirst);
    return () => cancelAnimationFrame(frame);
  }, []);
  const close = () => {
    const { activeElement } = document;
    // If the user has clicked something else, that element keeps the keyboard focus.
    if (activeElement === document.body || menu.current?.contains(activeElement)) button.current?.focus();
    onClose();
  };
  return (
    <Menu
      opened
      onClose={close}
      position="bottom-end"
      returnFocus={false}
      // Only clicks outside close the menu. If keys did too, the key that opens the menu would close it at once.
      clickOutsideEvents={['mousedown', 'touchstart']}
      transitionProps={{ duration: 0 }}
      middlewares={{ flip: { padding: edge }, shift: { padding: edge, crossAxis: true } }}
    >
      <Menu.Target>
        <span className={styles.anchor} aria-hidden="true" />
      </Menu.Target>
      <Menu.Dropdown
        ref={menu}
        className={className}
        aria-label={label}
        data-drive-menu-items={about}
        // Escape closes only the menu, not the pane around it.
        onKeyDown={(event) => event.key === 'Escape' && event.stopPropagation()}
      >
        {children}
      </Menu.Dropdown>
    </Menu>
  );
}

/**
 * Returns props for the menu's button. Pressing the mouse button already closes an open menu. The click that follows
 * must not open it again.
 */
export function useMenuToggle(isOpen: boolean, onToggle: (isOpen: boolean) => void) {
  const wasOpen = useRef(false);
  return {
    'aria-haspopup': 'menu',
    'aria-expanded': isOpen,
    onMouseDown: () => {
      wasOpen.current = isOpen;
    },
    onClick: () => {
      onToggle(!wasOpen.current);
      wasOpen.current = false;
    },
  } as const;
}
