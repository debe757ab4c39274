import { Menu } from '@mantine/core';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import styles from './OpenDriveMenu.module.css';

interface OpenDriveMenuProps {
  button: RefObject<HTMLElement | null>;
  label: string;
  className: string | undefined;
  /** What the menu is about, for who looks for it in the page. */
  about?: string;
  onClose: () => void;
  children: ReactNode;
}

/** The title bar moves the window, and would take the clicks. */
const edge = { top: 48, right: 8, bottom: 8, left: 8 };

/** Is made when it opens: the toolkit's menus are dear, and a list has as many of them as it has rows. */
export function OpenDriveMenu({ button, label, className, about, onClose, children }: OpenDriveMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const focusFirst = () => menu.current?.querySelector<HTMLElement>('[data-menu-item]:enabled')?.focus();
    const frame = requestAnimationFrame(focusFirst);
    return () => cancelAnimationFrame(frame);
  }, []);
  const close = () => {
    const { activeElement } = document;
    // Whoever has clicked elsewhere stays there.
    if (activeElement === document.body || menu.current?.contains(activeElement)) button.current?.focus();
    onClose();
  };
  return (
    <Menu
      opened
      onClose={close}
      position="bottom-end"
      returnFocus={false}
      // Clicks alone, since the key that opens the menu would count as one outside of it.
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
        // Escape closes the menu, and nothing around it.
        onKeyDown={(event) => event.key === 'Escape' && event.stopPropagation()}
      >
        {children}
      </Menu.Dropdown>
    </Menu>
  );
}

/** For the menu's button. A press on it closes the menu before the click that comes of it. */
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
