import styles from './controls.module.css';

interface SpinnerProps {
  size?: number;
  /** Read out by screen readers. Not needed if a text beside the spinner says the same. */
  label?: string;
  className?: string;
  testId?: string;
}

export function Spinner({ size = 20, label, className = '', testId }: SpinnerProps) {
  const said = label ? { role: 'status', 'aria-label': label } : { 'aria-hidden': true as const };
  return (
    <span
      className={`${styles.spinner} ${className}`}
      style={{ width: size, height: size }}
      data-testid={testId}
      {...said}
    />
  );
}
