import { Menu, type MenuProps } from '@mantine/core';
import { type ComponentPropsWithRef, cloneElement, type MouseEvent, type ReactElement, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { menuButtonOf } from './menuButtonOf';

interface LateMenuProps extends Omit<MenuProps, 'opened' | 'returnFocus'> {
  button: ReactElement<ComponentPropsWithRef<'button'>>;
}

/**
 * A menu that is created when it is first opened, because the closed menus of a view would take as long to render as
 * the rest of it. When the menu closes, the focus returns to the element that had it before, unless the selected entry
 * has moved the focus elsewhere. Mantine would return the focus even then.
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
      // Returns the focus immediately, because the selected entry may open a dialog, which remembers the focused
      // element.
      giveBack();
      // Returns the focus once more, because a click outside the menu removes it after this event.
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
      // The clicked button was replaced by the button of the new menu, which takes over its focus.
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
