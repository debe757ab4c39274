import type { SourceRow } from '../calendarModel';
import styles from './sourceTone.module.css';

const tones = [styles.first, styles.second, styles.third, styles.fourth, styles.fifth, styles.sixth];

/** Returns the class that sets the colour of a calendar, as `--tone`. */
export function sourceTone(sources: readonly Pick<SourceRow, 'id'>[], id: string): string {
  const place = sources.findIndex((source) => source.id === id);
  return tones[Math.max(place, 0) % tones.length] ?? '';
}
