import styles from './controls.module.css';
import { Range } from './Range';

interface OptionSliderProps {
  label: string;
  ariaLabel: string;
  minimum: number;
  maximum: number;
  step: number;
  value: number;
  /** The value as displayed, for example 50%. */
  shown: string;
  onChange: (value: number) => void;
  /** Called when the slider is released. Undo then reverts the whole drag in one step. */
  onCommit: () => void;
}

export function OptionSlider(props: OptionSliderProps) {
  const { label, ariaLabel, minimum, maximum, step, value, shown, onChange, onCommit } = props;
  return (
    <label className={styles.slider}>
      <span>{label}</span>
      <Range
        aria-label={ariaLabel}
        aria-valuetext={shown}
        minimum={minimum}
        maximum={maximum}
        step={step}
        value={value}
        onChange={onChange}
        onPointerUp={onCommit}
        onBlur={onCommit}
      />
      <output>{shown}</output>
    </label>
  );
}
