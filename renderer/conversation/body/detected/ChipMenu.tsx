import { Menu } from '@mantine/core';
import { type MouseEvent, type ReactNode, useState } from 'react';
import { useReturnFocus } from '../../../foundation/controls/useReturnFocus';
import styles from './detected.module.css';

interface ChipMenuProps {
  text: string;
  /** URL of the link, which users can copy. A click opens the menu instead of the URL. */
  href?: string;
  kind: 'phone' | 'datetime';
  /** Returns the tooltip. Called only when the pointer or the keyboard focus reaches the text. */
  hint?: () => string;
  menu: () => ReactNode;
}

function Entries({ children }: { children: ReactNode }) {
  useReturnFocus();
  return children;
}

/**
 * A piece of text that opens a menu. The menu is created only when the user opens it, because most menus are never
 * used.
 */
export function ChipMenu({ text, href, kind, hint, menu }: ChipMenuProps) {
  const [isOpen, setOpen] = useState(false);
  const [title, setTitle] = useState<string>();
  const comeNear = hint && (() => setTitle(hint()));
  const control = {
    className: styles.chip,
    title,
    'data-detected': kind,
    'aria-haspopup': 'menu',
    'aria-expanded': isOpen,
    onPointerEnter: comeNear,
    onFocus: comeNear,
    onClick: (event: MouseEvent) => {
      event.preventDefault();
      setOpen(!isOpen);
    },
    // Lets a click on the text close its open menu. Otherwise, the menu would close when the mouse button is pressed,
    // and the click would open it again.
    onMouseDown: (event: MouseEvent) => isOpen && event.stopPropagation(),
  } as const;
  return (
    <span className={styles.place}>
      {href ? (
        <a href={href} {...control}>
          {text}
        </a>
      ) : (
        <button type="button" {...control}>
          {text}
        </button>
      )}
      {isOpen && (
        <Menu opened onChange={setOpen} position="bottom-start" returnFocus={false}>
          <Menu.Target>
            <span className={styles.anchor} />
          </Menu.Target>
          <Menu.Dropdown className={styles.menu}>
            <Entries>{menu()}</Entries>
          </Menu.Dropdown>
        </Menu>
      )}
    </span>
  );
}
