import type { CloudFilter } from '../recorderSlice';

/** What the library shows: the captures on this device, or one part of the cloud. */
export type RecorderNavView = { kind: 'local' } | { kind: 'cloud'; scope: CloudFilter['scope'] };

export interface RecorderNavProps {
  view: RecorderNavView;
  recorderEnabled: boolean;
  localCount: number;
  onSelect: (view: RecorderNavView) => void;
  onOpenInsights: () => void;
  onOpenPreferences: () => void;
  onCollapse: () => void;
}

export function RecorderNav(_props: RecorderNavProps) {
  return null;
}
