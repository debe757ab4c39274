/*
 * Renders a group of buttons and marks the one that matches `value` as pressed. It keeps no state:
 * a click only calls `onChange`, and the mark moves once the parent passes the new `value`.
 */
import styles from './controls.module.css';

interface FilterChoiceProps<Value extends string> {
  /** Describes the group of buttons to screen readers. */
  label: string;
  choices: ReadonlyArray<readonly [value: Value, text: string]>;
  value: Value;
  onChange: (value: Value) => void;
}

export const FilterChoice = <Value extends string>({ label, choices, value, onChange }: FilterChoiceProps<Value>) => (
  <fieldset className={styles.filters} aria-label={label}>
    {choices.map(([each, text]) => (
      <button key={each} type="button" aria-pressed={each === value} onClick={() => onChange(each)}>
        {text}
      </button>
    ))}
  </fieldset>
);
