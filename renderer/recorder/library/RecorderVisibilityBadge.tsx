import { VisuallyHidden } from '@mantine/core';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { normalizeRecordingVisibility } from '../recorderLabels';
import { visibilityIconOf } from './recorderVisibilityIcons';

interface RecorderVisibilityBadgeProps {
  visibility: string | null | undefined;
  className?: string;
}

/** Who can see a recording, as a small sign. */
export function RecorderVisibilityBadge({ visibility, className }: RecorderVisibilityBadgeProps) {
  if (!visibility) return null;
  const label = translator.__(`recorder_visibility_${normalizeRecordingVisibility(visibility)}`);
  return (
    <span className={className} title={label}>
      <Icon icon={visibilityIconOf(visibility)} size={14} />
      <VisuallyHidden>{label}</VisuallyHidden>
    </span>
  );
}
