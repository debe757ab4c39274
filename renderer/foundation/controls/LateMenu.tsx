import { Menu, type MenuProps } from '@mantine/core';
import { type ComponentPropsWithRef, cloneElement, type MouseEvent, type ReactElement, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

interface LateMenuProps extends Omit<MenuProps, 'opened'> {
  /** What opens the menu. */
  button: ReactElement<ComponentPropsWithRef<'button'>>;
}

/** A menu that is made when it is first opened: closed ones, of which a view has many, take as long as all the rest of it. */
export function LateMenu({ button, children, onChange, ...menu }: LateMenuProps) {
  const [isMade, setIsMade] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  const madeButton = useRef<HTMLButtonElement>(null);
  const change = (open: boolean) => {
    setIsOpen(open);
    onChange?.(open);
  };
  if (!isMade) {
    const make = (event: MouseEvent<HTMLButtonElement>) => {
      button.props.onClick?.(event);
      const hadFocus = document.activeElement === event.currentTarget;
      flushSync(() => setIsMade(true));
      // The menu gives the focus back to this button when it closes.
      if (hadFocus) madeButton.current?.focus();
      change(true);
    };
    return cloneElement(button, { 'aria-haspopup': 'menu', 'aria-expanded': false, onClick: make });
  }
  return (
    <Menu {...menu} opened={isOpen} onChange={change}>
      <Menu.Target>{cloneElement(button, { ref: madeButton })}</Menu.Target>
      {children}
    </Menu>
  );
}
