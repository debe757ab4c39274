import { Radio, Stack } from '@mantine/core';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { recorderVisibilityLabelKeys } from '../recorderLabels';
import type { RecordingVisibility } from '../service/recorderRecords';
import { visibilityIconOf } from './recorderVisibilityIcons';
import styles from './VisibilityChoice.module.css';

interface VisibilityChoiceProps {
  /** Key of the label's text. */
  label: string;
  /** Null for a visibility that this version doesn't know. No option is selected then. */
  value: RecordingVisibility | null;
  /** True to offer access for everyone who has the link. */
  withPublic: boolean;
  disabled: boolean;
  onChange: (visibility: RecordingVisibility) => void;
}

const choices = Object.entries(recorderVisibilityLabelKeys) as [RecordingVisibility, string][];

/** Lets the user choose who can see a recording, and explains each option. */
export function VisibilityChoice({ label, value, withPublic, disabled, onChange }: VisibilityChoiceProps) {
  return (
    <Radio.Group
      label={translator.__(label)}
      value={value}
      onChange={(chosen) => onChange(chosen as RecordingVisibility)}
    >
      <Stack gap="var(--space-3)" mt="var(--space-1)">
        {choices
          .filter(([visibility]) => withPublic || visibility !== 'anyone')
          .map(([visibility, key]) => (
            <Radio
              key={visibility}
              value={visibility}
              disabled={disabled}
              label={
                <span className={styles.label}>
                  <Icon icon={visibilityIconOf(visibility)} size={16} />
                  {translator.__(key)}
                </span>
              }
              description={translator.__(`recorder_visibility_${visibility}_hint`)}
            />
          ))}
      </Stack>
    </Radio.Group>
  );
}
