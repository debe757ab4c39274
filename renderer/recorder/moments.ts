/*
 * Converts a recording's chapters to moments and finds the moment for a playback position.
 */
import type { Moment } from './MomentList';
import type { Recording } from './service/recorderRecords';

export const chapterMoments = (recording: Recording | null): Moment[] =>
  (recording?.chapters ?? []).map(({ start_seconds: start, title: text }) => ({ start, text }));

/**
 * Needs moments in ascending order of `start`. Undefined before the first one.
 */
export const momentAt = (moments: readonly Moment[], position: number): Moment | undefined =>
  moments.findLast(({ start }) => start <= position);
