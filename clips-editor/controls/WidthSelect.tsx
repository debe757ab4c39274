import { translator } from '../../renderer/foundation/text/translator';
import styles from './controls.module.css';
import { ToolButton } from './ToolButton';

interface WidthSelectProps {
  value: number;
  /** `label` is the key of a translated text. */
  options: readonly { label: string; value: number }[];
  onChange: (width: number) => void;
  title: string;
  ariaLabel: string;
  tipKey: string;
}

/** Buttons for line widths, each drawn as a line of that width. */
export function WidthSelect({ value, options, onChange, title, ariaLabel, tipKey }: WidthSelectProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is meant for forms
    <div role="group" className={styles.choices} aria-label={ariaLabel}>
      {options.map(({ label, value: width }) => (
        <ToolButton
          key={width}
          tipKey={`${tipKey}-${width}`}
          label={`${title}: ${translator.__(label)}`}
          ariaLabel={translator.__(label)}
          className={styles.tool}
          ariaPressed={width === value}
          onClick={() => onChange(width)}
        >
          <span className={styles.width} style={{ height: width }} />
        </ToolButton>
      ))}
    </div>
  );
}
