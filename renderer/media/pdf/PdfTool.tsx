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

export function PdfTool({ icon, textKey, onClick, disabled, className = '', pressed }: PdfToolProps) {
  const label = translator.__(textKey);
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${styles.tool} ${className}`}
      title={label}
      aria-label={label}
      aria-pressed={pressed}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon icon={icon} />
    </button>
  );
}
