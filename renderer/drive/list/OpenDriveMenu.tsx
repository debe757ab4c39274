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
 * Minimum distance in pixels between the menu and the edges of the window. At the top, the title bar would intercept
 * clicks on the menu.
 */
const edge = { top: 48, right: 8, bottom: 8, left: 8 };

/** An open menu. Mount it only while it is open, because a closed menu in each of thousands of rows would be slow. */
export function OpenDriveMenu({ button, label, className, about, onClose, children }: OpenDriveMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const focusFirst = () => menu.current?.querySelector<HTMLElement>('[data-menu-item]:enabled')?.focus();
    const frame = requestAnimationFrame(focusFirst);
    return () => cancelAnimationFrame(frame);
  }, []);
  const close = () => {
    const { activeElement } = document;
    // If the user has scrolled away from the button, the menu is hidden. Focusing the button would then scroll back, and
    // the click that closes the menu would hit another row.
    const isHidden = menu.current?.style.display === 'none';
    // If an element outside the menu already has the keyboard focus, it keeps the focus.
    const hasFocus = activeElement === document.body || menu.current?.contains(activeElement);
    if (hasFocus && !isHidden) button.current?.focus();
    onClose();
  };
  return (
    <Menu
      opened
      onClose={close}
      position="bottom-end"
      returnFocus={false}
      // Key presses outside the menu don't close it. Otherwise, the key that opens the menu would also close it at
      // once.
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
        // Without this, Escape would also close the details pane.
        onKeyDown={(event) => event.key === 'Escape' && event.stopPropagation()}
      >
        {children}
      </Menu.Dropdown>
    </Menu>
  );
}

/**
 * Returns props for the button that opens the menu. If the menu is already open, pressing the mouse button closes it,
 * and the click that follows must not open it again.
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
