import { PanelLeftClose, PanelLeftOpen } from 'lucide-react';
import { useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';

interface NavigationToggleProps {
  isShown: boolean;
  onToggle: () => void;
  /** Of another app's navigation. */
  label?: string;
}

/** The other button has gone in this very moment. */
let hasOtherGone = false;

/** Hides the navigation, from within it, or shows it again: two buttons of which one is there. It takes the other's focus. */
export function NavigationToggle({ isShown, onToggle, label: ownLabel }: NavigationToggleProps) {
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
  const label = ownLabel ?? translator.__(isShown ? 'ai_notepad_hide_nav' : 'ai_notepad_show_nav');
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
