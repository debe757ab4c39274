/*
 * Wraps a native range input so that callers receive numbers, and hands the filled share to the
 * stylesheet.
 */
import type { ComponentProps, CSSProperties } from 'react';
import { clamp } from '../../common/clamp';
import styles from './controls.module.css';

interface RangeProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'step'> {
  minimum: number;
  maximum: number;
  step: number;
  value: number;
  onChange: (value: number) => void;
}

/** A slider whose track is filled up to the value. */
export function Range({ minimum, maximum, step, value, onChange, className = '', ...rest }: RangeProps) {
  // On a scale from 1 to 5, the value 3 gives 0.5, so 50%. An empty or reversed scale gives 0
  // instead of a division by zero.
  const share = maximum > minimum ? (value - minimum) / (maximum - minimum) : 0;
  return (
    <input
      {...rest}
      type="range"
      className={`${styles.range} ${className}`}
      style={{ '--share': `${clamp(share, 0, 1) * 100}%` } as CSSProperties}
      min={minimum}
      max={maximum}
      step={step}
      value={value}
      onChange={(event) => onChange(event.target.valueAsNumber)}
    />
  );
}
