/*
 * Shows a small spinner beside a text, which screen readers announce as a status.
 */
import controls from './controls.module.css';
import { Spinner } from './Spinner';

export const WaitingLine = ({ text }: { text: string }) => (
  <p className={controls.waiting} role="status">
    <Spinner size={14} />
    {text}
  </p>
);
