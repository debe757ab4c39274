/*
 * Renders an icon button for the image viewer and its zoom bar, with one translated text as both
 * the tooltip and the accessible name, since the icon alone tells a screen reader nothing.
 */
import type { LucideIcon } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import styles from './ZoomableImage.module.css';

interface ViewerToolProps {
  icon: LucideIcon;
  textKey: string;
  onClick: () => void;
  /**
   * Added to the shared tool style, not used in place of it.
   */
  className?: string;
  disabled?: boolean;
  testId?: string;
}

export function ViewerTool({ icon, textKey, onClick, className = '', disabled, testId }: ViewerToolProps) {
  const label = translator.__(textKey);
  return (
    <button
      type="button"
      className={`${styles.tool} ${className}`}
      title={label}
      aria-label={label}
      disabled={disabled}
      data-testid={testId}
      onClick={onClick}
    >
      <Icon icon={icon} size={20} />
    </button>
  );
}
