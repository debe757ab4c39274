import { Tooltip } from '@mantine/core';
import type { ReactNode } from 'react';
import styles from './controls.module.css';
import { tipIdOf } from './ToolButton';

interface OptionSelectProps {
  tipKey: string;
  label: string;
  ariaLabel: string;
  value: string;
  onChange: (value: string) => void;
  className?: string | undefined;
  children: ReactNode;
}

export function OptionSelect(props: OptionSelectProps) {
  const { tipKey, label, ariaLabel, value, onChange, className = '', children } = props;
  return (
    <Tooltip label={label} position="bottom">
      <select
        id={tipIdOf(tipKey)}
        className={`${styles.select} ${className}`}
        aria-label={ariaLabel}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      >
        {children}
      </select>
    </Tooltip>
  );
}
