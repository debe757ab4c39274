import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { useEffect, useRef } from 'react';
import controls from '../controls/controls.module.css';
import { Icon } from '../controls/Icon';

interface NavigationToggleProps {
  isShown: boolean;
  label: string;
  onToggle: () => void;
}

/** True for a moment after one of the two toggle buttons was removed, so that the other one can take over its focus. */
let hasOtherGone = false;

/**
 * The button that hides the navigation is inside it, and the button that shows it again is outside. When one button
 * replaces the other, it takes over the focus.
 */
export function NavigationToggle({ isShown, label, onToggle }: NavigationToggleProps) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (hasOtherGone && document.activeElement === document.body) button.current?.focus();
    return () => {
      hasOtherGone = true;
      setTimeout(() => {
        hasOtherGone = false;
      });
    };
  }, []);
  return (
    <button
      ref={button}
      type="button"
      className={controls.iconButton}
      title={label}
      aria-label={label}
      onClick={onToggle}
    >
      <Icon icon={isShown ? PanelLeftClose : PanelLeftOpen} />
    </button>
  );
}
