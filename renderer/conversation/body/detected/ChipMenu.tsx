import { Menu } from '@mantine/core';
import { type MouseEvent, type ReactNode, useState } from 'react';
import { useReturnFocus } from '../../../foundation/controls/useReturnFocus';
import styles from './detected.module.css';

interface ChipMenuProps {
  text: string;
  /** Where the text leads for those who copy it; a click opens the menu. */
  href?: string;
  kind: 'phone' | 'datetime';
  /** A tooltip; asked for when somebody comes near. */
  hint?: () => string;
  /** The menu's entries. */
  menu: () => ReactNode;
}

function Entries({ children }: { children: ReactNode }) {
  useReturnFocus();
  return children;
}

/** A piece of a message's text that opens a menu. The menu is made when it opens, since most never are. */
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
    // An open menu would take the press for one beside it, and the click would open it again.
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
