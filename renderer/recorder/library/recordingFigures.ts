import { Eye, Flag, type LucideIcon, Users } from 'lucide-react';
import { formatClock } from '../../../common/formatElapsed';
import type { RecordingEngagement } from '../recorderSlice';
import type { Recording } from '../service/recorderRecords';

interface RecordingStat {
  icon: LucideIcon;
  /** Translation key of the label. */
  label: string;
  value: string;
}

/**
 * Returns the numbers of plays, viewers and comments, and the completion rate. Prefers `engagement`, because push
 * events keep it up to date.
 */
export function recordingFigures(recording: Recording, engagement?: Partial<RecordingEngagement>) {
  const plays = engagement?.plays ?? recording.views_count;
  const viewers = engagement?.uniqueViewers ?? recording.unique_viewers_count;
  const completion = engagement?.completionRate ?? recording.completion_rate;
  const isWatched = recording.kind === 'video' && (plays ?? 0) > 0;
  const stats: (RecordingStat | false)[] = [
    typeof plays === 'number' && { icon: Eye, label: 'recorder_stat_plays', value: String(plays) },
    typeof viewers === 'number' && { icon: Users, label: 'recorder_stat_viewers', value: String(viewers) },
    isWatched &&
      typeof completion === 'number' && { icon: Flag, label: 'recorder_stat_completion', value: `${completion}%` },
  ];
  return {
    stats: stats.filter((stat) => stat !== false),
    comments: engagement?.commentsCount ?? recording.comments_count ?? 0,
  };
}

/** For example "1:02:03". Empty when the length is unknown. */
export const recordingLength = (durationSeconds: number | null | undefined): string =>
  (durationSeconds ?? 0) > 0 ? formatClock(durationSeconds) : '';
