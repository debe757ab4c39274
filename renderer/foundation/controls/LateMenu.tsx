import { Menu, type MenuProps } from '@mantine/core';
import { type ComponentPropsWithRef, cloneElement, type MouseEvent, type ReactElement, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { menuButtonOf } from './menuButtonOf';

interface LateMenuProps extends Omit<MenuProps, 'opened' | 'returnFocus'> {
  /** What opens the menu. */
  button: ReactElement<ComponentPropsWithRef<'button'>>;
}

/**
 * A menu that is made when it is first opened: closed ones, of which a view has many, take as long as all the rest of it. What
 * had the focus before gets it back, unless the chosen entry has led it elsewhere: the toolkit would take it from there.
 */
export function LateMenu({ button, children, onChange, ...menu }: LateMenuProps) {
  const [isMade, setIsMade] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  const madeButton = useRef<HTMLButtonElement>(null);
  const opener = useRef<HTMLElement | null>(null);
  const giveBack = () => {
    const { activeElement, body } = document;
    if (activeElement !== body && menuButtonOf(activeElement) !== madeButton.current) return;
    const { current } = opener;
    (current?.isConnected && current !== body ? current : madeButton.current)?.focus({ preventScroll: true });
  };
  const change = (open: boolean) => {
    if (open) opener.current = document.activeElement as HTMLElement;
    else {
      // A dialog that the entry opens gives the focus back to what has it by then.
      giveBack();
      // A click beside the menu has yet to take it away.
      setTimeout(giveBack);
    }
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
    <Menu {...menu} returnFocus={false} opened={isOpen} onChange={change}>
      <Menu.Target>{cloneElement(button, { ref: madeButton })}</Menu.Target>
      {children}
    </Menu>
  );
}
