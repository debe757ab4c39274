import { translator } from '../../renderer/foundation/text/translator';
import styles from './controls.module.css';
import { ToolButton } from './ToolButton';

interface WidthSelectProps {
  value: number;
  /** `label` names a text. */
  options: readonly { label: string; value: number }[];
  onChange: (width: number) => void;
  title: string;
  ariaLabel: string;
  tipKey: string;
}

/** A list of line widths, each drawn as a line. */
export function WidthSelect({ value, options, onChange, title, ariaLabel, tipKey }: WidthSelectProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: no group of form fields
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
