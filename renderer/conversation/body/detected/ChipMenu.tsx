import { Menu } from '@mantine/core';
import { type MouseEvent, type ReactNode, useState } from 'react';
import { useReturnFocus } from '../../../foundation/controls/useReturnFocus';
import styles from './detected.module.css';

interface ChipMenuProps {
  text: string;
  /** Link for users who want to copy it. A click opens the menu instead. */
  href?: string;
  kind: 'phone' | 'datetime';
  /** Returns the tooltip. Called only when the pointer or the focus reaches the text. */
  hint?: () => string;
  /** Returns the menu's entries. */
  menu: () => ReactNode;
}

function Entries({ children }: { children: ReactNode }) {
  useReturnFocus();
  return children;
}

/** A piece of text that opens a menu. The menu is created only when it opens, because most are never used. */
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
    // A press of the mouse button outside a menu closes the menu, and this text is outside its own menu. The click that
    // follows the press would then open the menu again. So the press is hidden from the menu.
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
