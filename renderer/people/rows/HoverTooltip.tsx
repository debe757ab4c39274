import { Tooltip } from '@mantine/core';
import { type ReactNode, useEffect, useRef } from 'react';
import styles from './row.module.css';

const REST_MS = 1000;

interface HoverTooltipProps {
  content: ReactNode;
  children: ReactNode;
  below?: boolean;
  /** Called with true when the pointer has rested on the children for a moment, and with false when it leaves them. */
  onHover: (isHovered: boolean) => void;
}

/** A tooltip that appears after a delay, so that its content is only computed when needed. */
export function HoverTooltip({ content, children, below = false, onHover }: HoverTooltipProps) {
  const target = useRef<HTMLSpanElement>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const enter = () => {
    clearTimeout(timer.current);
    timer.current = setTimeout(() => onHover(true), REST_MS);
  };
  const leave = () => {
    clearTimeout(timer.current);
    onHover(false);
  };
  return (
    <span ref={target} className={styles.hover} onPointerEnter={enter} onPointerLeave={leave}>
      {children}
      {content && (
        <Tooltip target={target.current as HTMLElement} label={content} position={below ? 'bottom' : 'top'} opened />
      )}
    </span>
  );
}
