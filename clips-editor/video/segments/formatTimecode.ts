/** Due to rounding, a sum of frame durations can be too small by this fraction of a frame. */
const TOLERANCE = 0.000001;

/** Formats a time as minutes, seconds and frames. Hours are added only if necessary. */
export function formatTimecode(seconds: number, fps = 30): string {
  const time = Math.max(0, seconds) + TOLERANCE / fps;
  const hours = Math.floor(time / 3600);
  const lastFrame = Math.max(0, Math.floor(fps) - 1);
  const frames = Math.min(lastFrame, Math.floor((time % 1) * fps));
  const fields = [Math.floor((time % 3600) / 60), Math.floor(time % 60), frames];
  const text = fields.map((field) => String(field).padStart(2, '0')).join(':');
  return hours > 0 ? `${hours}:${text}` : text;
}
