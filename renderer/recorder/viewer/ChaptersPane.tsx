/*
 * Lists a recording's chapters and marks the one at the playback position, rendering again only
 * when that result changes.
 */
import { useMemo } from 'react';
import { MomentList } from '../MomentList';
import { chapterMoments, momentAt } from '../moments';
import type { Recording } from '../service/recorderRecords';
import { type Playback, usePlayback } from './Playback';

interface ChaptersPaneProps {
  recording: Recording;
  playback: Playback;
  onSeek?: (seconds: number) => void;
}

export function ChaptersPane({ recording, playback, onSeek }: ChaptersPaneProps) {
  // Memoized so that the lookup below works on the same list until the recording changes.
  const chapters = useMemo(() => chapterMoments(recording), [recording]);
  const current = usePlayback(playback, (seconds) => momentAt(chapters, seconds));
  return <MomentList moments={chapters} current={current} onChoose={onSeek} />;
}
