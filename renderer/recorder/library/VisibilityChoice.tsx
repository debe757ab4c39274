import { Radio, Stack } from '@mantine/core';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { recorderVisibilityLabelKeys } from '../recorderLabels';
import type { RecordingVisibility } from '../service/recorderRecords';
import { visibilityIconOf } from './recorderVisibilityIcons';
import styles from './VisibilityChoice.module.css';

interface VisibilityChoiceProps {
  /** A text key. */
  label: string;
  /** Null for one that this version doesn't know: none is marked then, and each can be chosen. */
  value: RecordingVisibility | null;
  /** Whether a recording can be opened to everybody who has its link. */
  withPublic: boolean;
  disabled: boolean;
  onChange: (visibility: RecordingVisibility) => void;
}

const choices = Object.entries(recorderVisibilityLabelKeys) as [RecordingVisibility, string][];

/** Who can see a recording, each choice with what it means. */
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
