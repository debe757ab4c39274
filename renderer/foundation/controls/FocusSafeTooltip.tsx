import { type FloatingPosition, Tooltip } from '@mantine/core';
import { type ReactNode, useEffect, useState } from 'react';

interface FocusSafeTooltipProps {
  target: string;
  children: ReactNode;
  placement?: FloatingPosition;
}

const SHOW_MS = 300;

/** A tooltip that a click closes, and that does not come back with the focus which a closed menu returns. */
export function FocusSafeTooltip({ target, children, placement = 'top' }: FocusSafeTooltipProps) {
  const [isOpen, setOpen] = useState(false);

  useEffect(() => {
    const element = document.getElementById(target);
    if (!element) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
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
      if (focusIsReturned) focusIsReturned = false;
      else show();
    };
    const onClick = () => {
      focusIsReturned = true;
      hide();
    };
    element.addEventListener('click', onClick, true);
    element.addEventListener('mouseenter', show);
    element.addEventListener('mouseleave', hide);
    element.addEventListener('focusin', onFocus);
    element.addEventListener('focusout', hide);
    return () => {
      clearTimeout(timer);
      element.removeEventListener('click', onClick, true);
      element.removeEventListener('mouseenter', show);
      element.removeEventListener('mouseleave', hide);
      element.removeEventListener('focusin', onFocus);
      element.removeEventListener('focusout', hide);
    };
  }, [target]);

  // There may be hundreds in a list, and one of them is open.
  return isOpen && <Tooltip target={`#${CSS.escape(target)}`} label={children} position={placement} opened />;
}
