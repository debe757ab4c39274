import styles from './controls.module.css';

interface SpinnerProps {
  size?: number;
  /** Read aloud; without it the spinner is decoration beside a text. */
  label?: string;
  className?: string;
}

export function Spinner({ size = 20, label, className = '' }: SpinnerProps) {
  const said = label ? { role: 'status', 'aria-label': label } : { 'aria-hidden': true as const };
  return <span className={`${styles.spinner} ${className}`} style={{ width: size, height: size }} {...said} />;
}
