/*
 * Renders radio buttons for choosing who can open a recording. The group is controlled: a click
 * only calls `onChange`, and the selection moves when the parent passes a new `value`. The options
 * come from a list that is built once when the module loads and is filtered on each render.
 */
import { Radio, Stack } from '@mantine/core';
import { chooseByDescription } from '../../foundation/controls/chooseByDescription';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { recorderVisibilityLabelKeys } from '../recorderLabels';
import type { RecordingVisibility } from '../service/recorderRecords';
import { visibilityIconOf } from './recorderVisibilityIcons';
import styles from './VisibilityChoice.module.css';

interface VisibilityChoiceProps {
  /** Translation key of the label. */
  label: string;
  /** Null when this version of the app doesn't know the recording's visibility. No option is selected then. */
  value: RecordingVisibility | null;
  /** True to offer the option that gives access to everyone with the link. */
  withPublic: boolean;
  /**
   * Passed to the single radio buttons, not to the group.
   */
  disabled: boolean;
  onChange: (visibility: RecordingVisibility) => void;
}

/**
 * The key order of `recorderVisibilityLabelKeys` is the order of the options on screen.
 * `Object.entries` types its keys as plain strings, hence the cast.
 */
const choices = Object.entries(recorderVisibilityLabelKeys) as [RecordingVisibility, string][];

/**
 * If `value` is 'anyone' while `withPublic` is false, no option looks selected, because that one
 * isn't rendered.
 */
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
              wrapperProps={{ onClick: chooseByDescription }}
            />
          ))}
      </Stack>
    </Radio.Group>
  );
}
