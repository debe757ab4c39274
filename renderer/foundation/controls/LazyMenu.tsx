import { Menu, type MenuProps } from '@mantine/core';
import { type ComponentPropsWithRef, cloneElement, type MouseEvent, type ReactElement, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { menuButtonOf } from './menuButtonOf';

interface LazyMenuProps extends Omit<MenuProps, 'opened' | 'returnFocus'> {
  button: ReactElement<ComponentPropsWithRef<'button'>>;
}

/**
 * A menu that is rendered only when the user first opens it, because a view can contain many closed menus. When the
 * menu closes, the focus returns to where it was, unless the selected entry has moved the focus.
 */
export function LazyMenu({ button, children, onChange, ...menu }: LazyMenuProps) {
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
      // The focus must return before the selected entry opens a dialog. Otherwise, the dialog would later try to return
      // it to the closed menu.
      giveBack();
      // A click outside the menu closes it and then removes the focus, so the focus is returned a second time.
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
      // The clicked button was just replaced by the button of the new menu. If the old button had the focus, the new
      // one must get it.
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
