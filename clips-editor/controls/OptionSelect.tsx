import { Tooltip } from '@mantine/core';
import { type ReactNode, useRef } from 'react';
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
  const isClicked = useRef(false);
  return (
    <Tooltip label={label} position="bottom">
      <select
        id={tipIdOf(tipKey)}
        className={`${styles.select} ${className}`}
        aria-label={ariaLabel}
        value={value}
        onPointerDown={() => {
          isClicked.current = true;
        }}
        onBlur={() => {
          isClicked.current = false;
        }}
        onChange={(event) => {
          onChange(event.target.value);
          // Otherwise, Ctrl+Z and Delete would go to the list, and not to the annotation. Without a click, the user is
          // choosing with the arrow keys, and needs the list.
          if (isClicked.current) event.target.blur();
        }}
      >
        {children}
      </select>
    </Tooltip>
  );
}
