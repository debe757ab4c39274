import { useState } from 'react';
import { useInterval } from '../controls/useInterval';
import { DateTime } from './DateTime';

const CHECK_MS = 60_000;
const currentDate = () => new DateTime().showDate();

/**
 * Renders the component again when a new day begins. Otherwise, a row that is still visible on the next morning would
 * say "Tomorrow 9:00 AM" for a time on that same day.
 */
export function useNewDay(): void {
  const [, setToday] = useState(currentDate);
  useInterval(true, CHECK_MS, () => setToday(currentDate()));
}
