import { type FloatingPosition, Tooltip } from '@mantine/core';
import { type ReactNode, useEffect, useState } from 'react';

interface FocusSafeTooltipProps {
  target: string;
  children: ReactNode;
  placement?: FloatingPosition;
  /** True by default. */
  closesOnClick?: boolean;
}

const SHOW_MS = 300;

/**
 * A tooltip that closes on a click and when the user types. It doesn't reappear when a closing menu or dialog returns
 * the focus to its element.
 */
export function FocusSafeTooltip(props: FocusSafeTooltipProps) {
  const { target, children, placement = 'top', closesOnClick = true } = props;
  const [isOpen, setOpen] = useState(false);

  useEffect(() => {
    const element = document.getElementById(target);
    if (!element) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    /**
     * True after a click, until the user presses Tab. Meanwhile, the tooltip doesn't open when its element gets the
     * focus, because a closing dialog may have returned the focus.
     */
    let focusIsReturned = false;
    const hide = () => {
      clearTimeout(timer);
      setOpen(false);
    };
    const show = () => {
      clearTimeout(timer);
      timer = setTimeout(() => setOpen(true), SHOW_MS);
      // While the user types, the pointer may rest on the element, and the tooltip would cover the words.
      window.addEventListener('keydown', hide, { capture: true, once: true, signal });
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
    if (closesOnClick) element.addEventListener('click', onClick, { capture: true, signal });
    element.addEventListener('mouseenter', show, { signal });
    element.addEventListener('mouseleave', hide, { signal });
    element.addEventListener('focusin', onFocus, { signal });
    element.addEventListener('focusout', hide, { signal });
    element.addEventListener('keydown', onKeyDown, { signal });
    return () => {
      clearTimeout(timer);
      ending.abort();
    };
  }, [target, closesOnClick]);

  // The tooltip is rendered only while it is open, because a list can have hundreds of them.
  return isOpen && <Tooltip target={`#${CSS.escape(target)}`} label={children} position={placement} opened />;
}
