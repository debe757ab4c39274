import type { LucideIcon } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './PdfTool.module.css';

interface PdfToolProps {
  icon: LucideIcon;
  textKey: string;
  onClick: () => void;
  disabled?: boolean;
  className?: string;
  /** For buttons that switch something on and off: true when it is on. */
  pressed?: boolean;
}

/**
 * Uses `aria-disabled`, because a button with `disabled` would lose the keyboard focus, for example on the last page. The
 * viewer would then ignore Escape and its other shortcuts.
 */
export function PdfTool({ icon, textKey, onClick, disabled, className = '', pressed }: PdfToolProps) {
  const label = translator.__(textKey);
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${styles.tool} ${className}`}
      title={label}
      aria-label={label}
      aria-pressed={pressed}
      aria-disabled={disabled}
      onClick={disabled ? undefined : onClick}
    >
      <Icon icon={icon} />
    </button>
  );
}
