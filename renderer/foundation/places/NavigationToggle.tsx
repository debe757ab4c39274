import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { useEffect, useRef } from 'react';
import controls from '../controls/controls.module.css';
import { Icon } from '../controls/Icon';

interface NavigationToggleProps {
  isShown: boolean;
  label: string;
  onToggle: () => void;
}

/** True for the moment in which the other button goes. */
let hasOtherGone = false;

/** Hides the navigation, from within it, or shows it again: two buttons of which one is there. It takes the other's focus. */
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
