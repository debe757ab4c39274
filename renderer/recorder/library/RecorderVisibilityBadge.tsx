/*
 * Shows a recording's visibility as an icon, with the label as its tooltip and as hidden text for
 * screen readers. The raw value is normalized first, and both the translation key and the icon are
 * taken from the normalized result.
 */
import { VisuallyHidden } from '@mantine/core';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { normalizeVisibility } from '../recorderLabels';
import { visibilityIconOf } from './recorderVisibilityIcons';

interface RecorderVisibilityBadgeProps {
  visibility: string | null | undefined;
  className?: string;
}

export function RecorderVisibilityBadge({ visibility, className }: RecorderVisibilityBadgeProps) {
  const known = normalizeVisibility(visibility);
  // A newer server may send a visibility that this version of the app doesn't know.
  if (!known) return null;
  const label = translator.__(`recorder_visibility_${known}`);
  return (
    <span className={className} title={label}>
      <Icon icon={visibilityIconOf(known)} size={14} />
      <VisuallyHidden>{label}</VisuallyHidden>
    </span>
  );
}
