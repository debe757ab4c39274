import { type FloatingPosition, Tooltip } from '@mantine/core';
import { type ReactNode, useEffect, useState } from 'react';

interface FocusSafeTooltipProps {
  target: string;
  children: ReactNode;
  placement?: FloatingPosition;
}

const SHOW_MS = 300;

/** A tooltip that a click closes, and that does not come back with the focus which closed menus and dialogs return. */
export function FocusSafeTooltip({ target, children, placement = 'top' }: FocusSafeTooltipProps) {
  const [isOpen, setOpen] = useState(false);

  useEffect(() => {
    const element = document.getElementById(target);
    if (!element) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    /** From a click until the person goes on by keyboard: two dialogs after each other return the focus twice. */
    let focusIsReturned = false;
    const hide = () => {
      clearTimeout(timer);
      setOpen(false);
    };
    const show = () => {
      clearTimeout(timer);
      timer = setTimeout(() => setOpen(true), SHOW_MS);
    };
    const onFocus = () => {
      if (!focusIsReturned) show();
    };
    const onKeyDown = ({ key }: KeyboardEvent) => {
      if (key === 'Tab') focusIsReturned = false;
    };
    const onClick = () => {
      focusIsReturned = true;
      hide();
    };
    const ending = new AbortController();
    const { signal } = ending;
    element.addEventListener('click', onClick, { capture: true, signal });
    element.addEventListener('mouseenter', show, { signal });
    element.addEventListener('mouseleave', hide, { signal });
    element.addEventListener('focusin', onFocus, { signal });
    element.addEventListener('focusout', hide, { signal });
    element.addEventListener('keydown', onKeyDown, { signal });
    return () => {
      clearTimeout(timer);
      ending.abort();
    };
  }, [target]);

  // There may be hundreds in a list, and one of them is open.
  return isOpen && <Tooltip target={`#${CSS.escape(target)}`} label={children} position={placement} opened />;
}
