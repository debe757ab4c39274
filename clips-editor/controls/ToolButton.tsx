/*
 * Combines a native button with a tooltip, which shows the label and is switched off together with
 * the button.
 */
import { Tooltip } from '@mantine/core';
import type { ReactNode } from 'react';

interface ToolButtonProps {
  tipKey: string;
  label: string;
  className?: string | undefined;
  onClick: () => void;
  disabled?: boolean;
  ariaLabel?: string;
  ariaPressed?: boolean;
  ariaExpanded?: boolean;
  children: ReactNode;
}

/**
 * Characters other than ASCII letters, digits, underscores and hyphens become hyphens, so `a.b`
 * gives `clips-tip-a-b`. The key `a-b` gives the same ID, so keys must differ in more than such
 * characters.
 */
export const tipIdOf = (tipKey: string): string => `clips-tip-${tipKey.replace(/[^\w-]/g, '-')}`;

/** A button that doesn't take the keyboard focus when it is clicked, so that the user can keep typing a text. */
export function ToolButton(props: ToolButtonProps) {
  const { tipKey, label, className, onClick, disabled = false, ariaLabel, ariaPressed, ariaExpanded, children } = props;
  return (
    <Tooltip label={label} position="bottom" disabled={disabled}>
      <button
        type="button"
        id={tipIdOf(tipKey)}
        className={className}
        disabled={disabled}
        aria-label={ariaLabel ?? label}
        aria-pressed={ariaPressed}
        aria-expanded={ariaExpanded}
        onMouseDown={(event) => event.preventDefault()}
        onClick={onClick}
      >
        {children}
      </button>
    </Tooltip>
  );
}
